import { request } from '@/src/platform/http';
import { fromBase64, randomBytes, randomUuid, toBase64 } from '@/src/platform/sealing';
import { raceWithTimeoutAndAbort } from '@/src/platform/timeLimit';
import { supabase } from '@/src/session/supabase';
import { tandryApi } from '@/src/session/tandryApi';
import { withLocalOwnerAccess } from '@/src/vault/ownerAccess';
import { MIN_BACKUP_PASSWORD } from '../envelope/backupEnvelope';
import { openBackupEnvelope, sealBackupEnvelope } from '../envelope/envelopeWork';
import { decodedSize, photoScale } from '../photoSizes';
import { shareText } from '../sharedCopies';
import { type BackupMedia, isMediaName, mediaName, mediaOf, mediaSlots, renameMedia } from './accountMedia';
import type { FinanceExport, FinanceExportData } from './financeExport';
import { restoreWithUploadedMedia } from './restoreWithUploadedMedia';

/** An account's data with its photos: fields that name one hold its name in `media`. */
export interface AccountBackupPayload {
  data: FinanceExportData;
  media: BackupMedia;
}

/** The server and the place of the photos. */
export async function requireCloud() {
  const backend = await supabase();
  if (!tandryApi || !backend) throw new Error('Chưa tạo được bản sao. Hãy đăng nhập và thử lại.');
  return { api: tandryApi, photos: backend.storage.from('tandry-media') };
}

type Photos = Awaited<ReturnType<typeof requireCloud>>['photos'];

const linkSeconds = 300;
/** For one photo, over a slow line. One that stalls would hold the person on the screen for good. */
const longestTransferMs = 180_000;

/** Null when it can't be had. */
async function download(photos: Photos, path: string): Promise<Uint8Array | null> {
  const read = async (signal: AbortSignal) => {
    const { data } = await photos.createSignedUrl(path, linkSeconds);
    const reply = data && (await request(data.signedUrl, { signal }));
    return reply?.status === 200 ? reply.bytes() : null;
  };
  return raceWithTimeoutAndAbort(read, longestTransferMs).catch(() => null);
}

/** Puts all that an account holds, with its photos, into one file, and hands that to the share sheet. */
export async function exportEncryptedBackup(
  accessToken: string,
  userId: string,
  password: string,
): Promise<void> {
  if (password.length < MIN_BACKUP_PASSWORD) throw new Error('Mật khẩu bản sao cần ít nhất 12 ký tự.');
  const { api, photos } = await requireCloud();
  const exported = await api.exportFinance<FinanceExport>(accessToken);
  const media: BackupMedia = {};
  const scale = photoScale('Ảnh vượt giới hạn sao lưu 50 MB.');
  let count = 0;
  const data = await renameMedia(exported.data, async (path) => {
    if (typeof path !== 'string' || !path.startsWith(`${userId}/`) || path.includes('..')) {
      throw new Error('Ảnh không thuộc vùng lưu trữ của tài khoản.');
    }
    const bytes = await download(photos, path);
    if (!bytes?.length) throw new Error('Không tải được ảnh để sao lưu.');
    scale.photo(bytes.length);
    const name = mediaName(count);
    count += 1;
    media[name] = toBase64(bytes);
    return name;
  });
  const payload: AccountBackupPayload = { data, media };
  const [salt, nonce] = [randomBytes(32), randomBytes(12)];
  const text = await sealBackupEnvelope('tandry-backup-v1', payload, password, salt, nonce);
  await shareText(userId, text, 'tandry', 'application/octet-stream');
}

export async function decryptEncryptedBackup(text: string, password: string): Promise<AccountBackupPayload> {
  const opened = await openBackupEnvelope(text, 'tandry-backup-v1', password);
  const payload = opened as AccountBackupPayload | null;
  const isWhole =
    Array.isArray(payload?.data?.entries) &&
    Array.isArray(payload.data.keepsakes) &&
    typeof payload.media === 'object' &&
    payload.media !== null &&
    !Array.isArray(payload.media);
  if (!isWhole) throw new Error('Dữ liệu bản sao không hợp lệ.');

  const scale = photoScale('Ảnh trong bản sao vượt giới hạn.');
  for (const { record, field } of mediaSlots(payload.data)) {
    const name = record[field];
    if (name == null) continue;
    const photo = isMediaName(name) ? mediaOf(payload.media, name) : null;
    if (photo === null) throw new Error('Thiếu ảnh trong bản sao.');
    scale.photo(decodedSize(photo));
  }
  return payload;
}

/** What a photo is, by its first bytes. */
export function imageType(bytes: Uint8Array): { extension: string; mime: string } {
  const start = String.fromCharCode(...bytes.subarray(0, 13));
  if (/^\xff\xd8\xff./s.test(start)) return { extension: 'jpg', mime: 'image/jpeg' };
  if (/^\x89PNG.{5}/s.test(start)) return { extension: 'png', mime: 'image/png' };
  if (/^RIFF.{4}WEBP./s.test(start)) return { extension: 'webp', mime: 'image/webp' };
  throw new Error('Định dạng ảnh không được hỗ trợ.');
}

export interface RestoreReply {
  restored?: boolean;
}

/**
 * Puts a backup in place of all that the account holds. `expectedRevision`: the account as the person saw it; the server
 * refuses when it has changed since.
 */
export async function restoreEncryptedBackup(
  accessToken: string,
  userId: string,
  expectedRevision: number,
  { data, media }: AccountBackupPayload,
): Promise<RestoreReply> {
  const { api, photos } = await requireCloud();
  const asOwner = <Result>(task: () => Promise<Result>) => withLocalOwnerAccess(userId, task);

  const upload = async (name: unknown, uploaded: string[]): Promise<string> => {
    if (!isMediaName(name)) throw new Error('Tham chiếu ảnh không hợp lệ.');
    const photo = mediaOf(media, name);
    if (photo === null) throw new Error('Thiếu ảnh trong bản sao.');
    const bytes = fromBase64(photo);
    const { extension, mime } = imageType(bytes);
    const path = `${userId}/backup-restored/${randomUuid()}.${extension}`;
    // Noted first: an upload whose answer is lost has arrived all the same.
    uploaded.push(path);
    const send = () => photos.upload(path, bytes, { contentType: mime, upsert: false });
    const { error } = await asOwner(() => raceWithTimeoutAndAbort(send, longestTransferMs));
    if (error) throw error;
    return path;
  };

  let document: FinanceExport = {
    format: 'tandry-export-v1',
    schemaVersion: 1,
    exportedAt: new Date().toISOString(),
    revision: expectedRevision,
    data,
  };
  return restoreWithUploadedMedia({
    async prepare(uploaded) {
      document = { ...document, data: await renameMedia(data, (name) => upload(name, uploaded)) };
    },
    validate: () => asOwner(() => api.validateFinanceImport(accessToken, document)),
    commit: () =>
      asOwner(() =>
        api.restoreFinance<RestoreReply>(accessToken, {
          confirmation: 'RESTORE',
          expectedRevision,
          export: document,
        }),
      ),
    remove: (paths) => raceWithTimeoutAndAbort(() => photos.remove(paths), longestTransferMs),
  });
}
