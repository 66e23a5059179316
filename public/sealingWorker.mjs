// Seals long texts beside the page, as a phone's own cipher does. Asked by src/platform/sealing.web.ts.

addEventListener('message', async ({ data: { key, nonce, text, context }, ports: [answer] }) => {
  const toUtf8 = (letters) => new TextEncoder().encode(letters);
  try {
    const sealed = await crypto.subtle.encrypt(
      { name: 'AES-GCM', iv: nonce, additionalData: toUtf8(context) },
      await crypto.subtle.importKey('raw', key, 'AES-GCM', false, ['encrypt']),
      toUtf8(text),
    );
    answer.postMessage(new Uint8Array(sealed).toBase64());
  } catch {
    answer.postMessage(null);
  }
});
postMessage('ready');
