// Seals and opens long texts beside the page, as a phone's own cipher does. Asked by src/platform/encryption.web.ts.

const toUtf8 = (text) => new TextEncoder().encode(text);
const fromUtf8 = (bytes) => new TextDecoder('utf-8', { ignoreBOM: true }).decode(bytes);

addEventListener('message', async ({ data: { use, key, nonce, text, context }, ports: [answer] }) => {
  try {
    const aes = { name: 'AES-GCM', iv: nonce, additionalData: toUtf8(context) };
    const ownKey = await crypto.subtle.importKey('raw', key, 'AES-GCM', false, [use]);
    if (use === 'encrypt') {
      answer.postMessage(new Uint8Array(await crypto.subtle.encrypt(aes, ownKey, toUtf8(text))).toBase64());
    } else {
      answer.postMessage(fromUtf8(await crypto.subtle.decrypt(aes, ownKey, Uint8Array.fromBase64(text))));
    }
  } catch {
    answer.postMessage(null);
  }
});
postMessage('ready');
