import { type PhotoToEncrypt, writeEncryptedPhoto } from './writeEncryptedPhoto';

// Encrypts each photo that it receives from the page. Replies with null, or with an error message.
addEventListener('message', async ({ data }: MessageEvent<PhotoToEncrypt>) => {
  const errorMessage = await writeEncryptedPhoto(data).then(() => null, String);
  postMessage(errorMessage);
});
