// Encrypts and decrypts long texts in a worker, so that src/platform/encryption.web.ts doesn't block the page.

const toUtf8 = (text) => new TextEncoder().encode(text);
const fromUtf8 = (bytes) => new TextDecoder('utf-8', { ignoreBOM: true }).decode(bytes);

addEventListener('message', async ({ data: { usage, key, nonce, text, context }, ports: [replyPort] }) => {
  try {
    const aes = { name: 'AES-GCM', iv: nonce, additionalData: toUtf8(context) };
    const cryptoKey = await crypto.subtle.importKey('raw', key, 'AES-GCM', false, [usage]);
    if (usage === 'encrypt') {
      replyPort.postMessage(new Uint8Array(await crypto.subtle.encrypt(aes, cryptoKey, toUtf8(text))).toBase64());
    } else {
      replyPort.postMessage(fromUtf8(await crypto.subtle.decrypt(aes, cryptoKey, Uint8Array.fromBase64(text))));
    }
  } catch {
    replyPort.postMessage(null);
  }
});
postMessage('ready');
