import { request } from '@/src/platform/http';
import { supabase } from '@/src/session/supabase';
import { MAX_PHOTO_BYTES } from './photoPayload';

/** Returns the photo storage on the server. */
export async function getPhotoStorage() {
  const supabaseClient = await supabase();
  if (!supabaseClient) throw new Error('Supabase chưa được cấu hình.');
  return supabaseClient.storage.from('tandry-media');
}

/** Downloads a photo from the server. */
export async function downloadPhoto(
  path: string,
  linkLifetimeSeconds: number,
  signal?: AbortSignal,
): Promise<Uint8Array> {
  const { data } = await (await getPhotoStorage()).createSignedUrl(path, linkLifetimeSeconds);
  const photoReply = data && (await request(data.signedUrl, { signal }));
  const photoBytes = Number(photoReply?.headers.get('content-length') ?? 0);
  if (photoReply?.status !== 200 || photoBytes > MAX_PHOTO_BYTES) throw new Error('Photo unavailable');
  return photoReply.bytes();
}
