import { type PhotoToSeal, writeSealedPhoto } from './writeEncryptedPhoto';

// Asked by sealPhoto.web.ts; answers with what went wrong, or null.
addEventListener('message', async ({ data }: MessageEvent<PhotoToSeal>) => {
  const failure = await writeSealedPhoto(data).then(() => null, String);
  postMessage(failure);
});
