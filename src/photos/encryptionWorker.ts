import { type PhotoToEncrypt, writeEncryptedPhoto } from './writeEncryptedPhoto';

// Receives photos from encryptPhoto.web.ts. Replies with an error message, or null if the photo was saved.
addEventListener('message', async ({ data }: MessageEvent<PhotoToEncrypt>) => {
  const errorMessage = await writeEncryptedPhoto(data).then(() => null, String);
  postMessage(errorMessage);
});
