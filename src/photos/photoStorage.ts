import { request } from '@/src/platform/http';
import { supabase } from '@/src/session/supabase';
import { MAX_PHOTO_BYTES } from './photoPayload';

/** Where the hosted backend keeps the photos of accounts, each person's under their own id. */
export async function photoStorage() {
  const backend = await supabase();
  if (!backend) throw new Error('Supabase chưa được cấu hình.');
  return backend.storage.from('tandry-media');
}

/** Reads a photo that lies there, through a link that opens it for as long as it is told. */
export async function readStoredPhoto(
  path: string,
  seconds: number,
  signal?: AbortSignal,
): Promise<Uint8Array> {
  const { data } = await (await photoStorage()).createSignedUrl(path, seconds);
  const reply = data && (await request(data.signedUrl, { signal }));
  const size = Number(reply?.headers.get('content-length') ?? 0);
  if (reply?.status !== 200 || size > MAX_PHOTO_BYTES) throw new Error('Photo unavailable');
  return reply.bytes();
}
