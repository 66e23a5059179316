import { type PhotoToEncrypt, writeEncryptedPhoto } from './writeEncryptedPhoto';

// Asked by encryptPhoto.web.ts; answers with what went wrong, or null.
addEventListener('message', async ({ data }: MessageEvent<PhotoToEncrypt>) => {
  const failure = await writeEncryptedPhoto(data).then(() => null, String);
  postMessage(failure);
});
