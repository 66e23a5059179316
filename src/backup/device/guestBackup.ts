import type { Keepsake } from '@/src/keepsakes/keepsake';
import {
  pickedPhotosOf,
  readKeepsakePhoto,
  withKeepsakePhotoLease,
  writeKeepsakePhoto,
} from '@/src/keepsakes/keepsakePhotos';
import { listKeepsakes, replaceKeepsakesForOwner } from '@/src/keepsakes/keepsakeStore';
import { type GuestFinance, guestOwnerId } from '@/src/ledger/guestFinance';
import { deleteFile, documentsFolder } from '@/src/platform/files';
import { fromBase64, randomBytes } from '@/src/platform/sealing';
import {
  type GuestReceipt,
  keepSealedGuestReceipts,
  listGuestReceipts,
  replaceGuestReceipts,
} from '@/src/receipts/library/guestReceipts';
import { type BackupMedia, mediaName } from '../account/accountMedia';
import { MIN_BACKUP_PASSWORD } from '../envelope/backupEnvelope';
import { openBackupEnvelope, sealBackupEnvelope } from '../envelope/envelopeWork';
import { decodedSize, photoScale } from '../photoSizes';
import { shareText } from '../sharedCopies';
import { readOwnBackup } from './ownBackup';
import type { GuestBackupPayload } from './validateGuestBackup';

const withPhotos = <Result>(task: () => Promise<Result>) => withKeepsakePhotoLease(guestOwnerId, task);

/** Puts all that device-only mode keeps into one file, and hands that to the share sheet. */
export const exportGuestBackup = (finance: GuestFinance, password: string): Promise<void> =>
  withPhotos(async () => {
    if (password.length < MIN_BACKUP_PASSWORD) throw new Error('Mật khẩu bản sao cần ít nhất 12 ký tự.');
    const scale = photoScale('Ảnh vượt giới hạn sao lưu 50 MB.');
    const media: BackupMedia = {};
    const keepsakes: Keepsake[] = [];
    for (const keepsake of await listKeepsakes(guestOwnerId)) {
      let photoUri: string | null = null;
      if (keepsake.photoUri) {
        const photo = await readPhoto(keepsake.photoUri);
        scale.photo(decodedSize(photo));
        photoUri = mediaName(Object.keys(media).length);
        media[photoUri] = photo;
      }
      keepsakes.push({ ...keepsake, photoUri });
    }
    const receipts = await receiptsOf(finance);
    for (const { imageBase64 } of receipts) scale.receipt(decodedSize(imageBase64));

    const payload: GuestBackupPayload = { finance, keepsakes, receipts, media };
    const [salt, nonce] = [randomBytes(32), randomBytes(12)];
    const text = await sealBackupEnvelope('tandry-guest-backup-v1', payload, password, salt, nonce);
    await shareText(guestOwnerId, text, 'tandry', 'application/octet-stream');
  });

const unreadablePhoto = () => new Error('Không tải được ảnh để sao lưu.');

async function readPhoto(uri: string): Promise<string> {
  if (!documentsFolder || !uri.startsWith(pickedPhotosOf(guestOwnerId)) || uri.includes('..')) {
    throw new Error('Ảnh kỷ vật nằm ngoài vùng lưu trữ của ứng dụng.');
  }
  try {
    return (await readKeepsakePhoto(guestOwnerId, uri)).base64;
  } catch {
    throw unreadablePhoto();
  }
}

/** A removed entry leaves its receipt behind. That one neither takes room in the file nor keeps it from being made. */
async function receiptsOf({ transactions }: GuestFinance): Promise<GuestReceipt[]> {
  const entries = new Set(transactions.map(({ id }) => id));
  try {
    return await listGuestReceipts((id) => entries.has(id));
  } catch {
    throw unreadablePhoto();
  }
}

export async function decryptGuestBackup(text: string, password: string): Promise<GuestBackupPayload> {
  const payload = readOwnBackup(await openBackupEnvelope(text, 'tandry-guest-backup-v1', password));
  const scale = photoScale('Ảnh trong bản sao vượt giới hạn.');
  for (const photo of Object.values<unknown>(payload.media)) {
    if (typeof photo !== 'string') throw new Error('Ảnh trong bản sao không hợp lệ.');
    scale.photo(decodedSize(photo));
  }
  for (const { imageBase64 } of payload.receipts) scale.receipt(decodedSize(imageBase64));
  return payload;
}

/**
 * Puts a backup in place of all that device-only mode keeps. `replace` stores the finance document; it comes last, so that
 * a phone that stops on the way still has its old records, and the same file again makes it whole.
 */
export const restoreGuestBackup = (
  backup: GuestBackupPayload,
  replace: (finance: GuestFinance) => Promise<void>,
): Promise<void> =>
  withPhotos(async () => {
    const { finance, keepsakes, receipts, media } = readOwnBackup(backup);
    if (!documentsFolder) throw new Error('Không tìm được vùng lưu trữ trên thiết bị.');
    const oldKeepsakes = await listKeepsakes(guestOwnerId);
    const putReceiptsBack = await keepSealedGuestReceipts();

    const written: string[] = [];
    /** The latest first. */
    const wayBack: (() => Promise<void>)[] = [];
    try {
      const restored: Keepsake[] = [];
      for (const keepsake of keepsakes) {
        let photoUri: string | null = null;
        if (keepsake.photoUri) {
          photoUri = await writeKeepsakePhoto(guestOwnerId, fromBase64(media[keepsake.photoUri]!));
          written.push(photoUri);
        }
        restored.push({ ...keepsake, photoUri });
      }
      await replaceKeepsakesForOwner(guestOwnerId, restored);
      wayBack.unshift(() => replaceKeepsakesForOwner(guestOwnerId, oldKeepsakes));
      await replaceGuestReceipts(receipts);
      wayBack.unshift(putReceiptsBack);
      await replace(finance);
    } catch (failure) {
      try {
        for (const step of wayBack) await step();
      } catch (cause) {
        throw new Error(
          'Khôi phục thất bại và không hoàn tác được danh sách kỷ vật. Ảnh phục hồi được giữ lại để tránh mất dữ liệu.',
          { cause },
        );
      }
      for (const uri of written) await deleteFile(uri).catch(() => {});
      throw failure;
    }
  });
