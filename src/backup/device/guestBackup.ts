import type { Keepsake } from '@/src/keepsakes/keepsake';
import {
  readKeepsakePhoto,
  withKeepsakePhotoLease,
  writeKeepsakePhoto,
} from '@/src/keepsakes/keepsakePhotos';
import { listKeepsakes, replaceKeepsakesForOwner } from '@/src/keepsakes/keepsakeStore';
import { type GuestFinance, guestOwnerId } from '@/src/ledger/guestFinance';
import { requirePhotoWriteSpace } from '@/src/photos/photoPayload';
import { countDecodedBytes } from '@/src/platform/base64';
import { fromBase64, randomBytes } from '@/src/platform/encryption';
import { deleteFile, documentsFolder, getFreeSpace } from '@/src/platform/files';
import {
  deleteGuestReceipt,
  type GuestReceipt,
  getGuestReceipt,
  listGuestReceiptIds,
  saveGuestReceipt,
} from '@/src/receipts/library/guestReceipts';
import { addPhotoToMedia, type BackupMedia } from '../account/accountMedia';
import type { PhotoRecord } from '../countLostPhotos';
import { openBackupEnvelope, sealBackupEnvelope } from '../envelope/backupEncryption';
import { MIN_BACKUP_PASSWORD_LENGTH } from '../envelope/backupEnvelope';
import { type ConfirmMissingPhotos, packPhotos } from '../packPhotos';
import { createPhotoSizeChecker } from '../photoSizeLimits';
import { shareText } from '../sharedFiles';
import { readDeviceBackup } from './readDeviceBackup';
import { emptyRestoreJournal, rollBackRestore, writeRestoreJournal } from './restoreJournal';
import type { GuestBackupPayload } from './validateGuestBackup';

const runWithoutPhotoCleanup = <Result>(task: () => Promise<Result>) =>
  withKeepsakePhotoLease(guestOwnerId, task);

/**
 * Creates an encrypted backup of the data on this device, and opens the share sheet. Returns the number of photos that
 * didn't fit into the file, or null if the user canceled.
 */
export const exportGuestBackup = (
  finance: GuestFinance,
  password: string,
  confirmMissingPhotos: ConfirmMissingPhotos,
): Promise<number | null> =>
  runWithoutPhotoCleanup(async () => {
    if (password.length < MIN_BACKUP_PASSWORD_LENGTH)
      throw new Error('Mật khẩu bản sao cần ít nhất 12 ký tự.');
    await rollBackRestore();
    const keepsakes = await listKeepsakes(guestOwnerId);
    const keepsakesWithPhoto = keepsakes.filter(({ photoUri }) => photoUri);
    // Receipts of deleted transactions may still be on the device. They aren't added to the backup.
    const receiptIds = new Set(await listGuestReceiptIds());
    const transactionsWithReceipt = finance.transactions.filter(({ id }) => receiptIds.has(id));
    const packedPhotos = await packPhotos<{ base64: string; receipt?: GuestReceipt }>(
      [
        ...keepsakesWithPhoto.map((keepsake) => ({
          titleAndDate: keepsake,
          read: () => readKeepsakePhoto(guestOwnerId, keepsake.photoUri!).catch(() => null),
        })),
        ...transactionsWithReceipt.map(({ id, title, occurredAt }) => ({
          titleAndDate: { title, date: occurredAt },
          read: async () => {
            const receipt = await getGuestReceipt(id).catch(() => null);
            return receipt && { base64: receipt.imageBase64, receipt };
          },
        })),
      ],
      { finance, keepsakes },
      confirmMissingPhotos,
    );
    if (!packedPhotos) return null;

    const media: BackupMedia = {};
    const mediaNames = new Map(
      keepsakesWithPhoto.map(({ id }, index) => {
        const photo = packedPhotos.photoContents[index];
        return [id, photo ? addPhotoToMedia(media, photo.base64) : null];
      }),
    );
    const payload: GuestBackupPayload = {
      finance,
      keepsakes: keepsakes.map((keepsake) => ({
        ...keepsake,
        photoUri: mediaNames.get(keepsake.id) ?? null,
      })),
      receipts: packedPhotos.photoContents.flatMap((photo) => photo?.receipt ?? []),
      media,
    };
    const [salt, nonce] = [randomBytes(32), randomBytes(12)];
    const text = await sealBackupEnvelope('tandry-guest-backup-v1', payload, password, salt, nonce);
    await shareText(guestOwnerId, text, 'tandry', 'application/octet-stream');
    return packedPhotos.skippedPhotoCount;
  });

export async function decryptGuestBackup(text: string, password: string): Promise<GuestBackupPayload> {
  const payload = readDeviceBackup(await openBackupEnvelope(text, 'tandry-guest-backup-v1', password));
  const photoSizeChecker = createPhotoSizeChecker();
  for (const photo of Object.values<unknown>(payload.media)) {
    if (typeof photo !== 'string') throw new Error('Ảnh trong bản sao không hợp lệ.');
    photoSizeChecker.addPhoto(countDecodedBytes(photo));
  }
  for (const { imageBase64 } of payload.receipts) photoSizeChecker.addReceipt(countDecodedBytes(imageBase64));
  return payload;
}

/** Returns the ids of the transactions and keepsakes that have a photo on this device. */
export async function listRecordIdsWithPhoto({ transactions }: GuestFinance): Promise<Set<string>> {
  const receiptIds = new Set(await listGuestReceiptIds());
  const keepsakes = await listKeepsakes(guestOwnerId);
  const recordsWithPhoto = [
    ...transactions.filter(({ id }) => receiptIds.has(id)),
    ...keepsakes.filter(({ photoUri }) => photoUri),
  ];
  return new Set(recordsWithPhoto.map(({ id }) => id));
}

export function getBackupPhotoRecords({ finance, keepsakes, receipts }: GuestBackupPayload): PhotoRecord[] {
  const receiptIds = new Set(receipts.map(({ transactionId }) => transactionId));
  return [
    ...finance.transactions.map(({ id }) => ({ id, hasPhoto: receiptIds.has(id) })),
    ...keepsakes.map(({ id, photoUri }) => ({ id, hasPhoto: photoUri !== null })),
  ];
}

/** Saves the finance data together with other values. The keys of `otherValues` are cache keys. */
export type ReplaceFinance = (finance: GuestFinance, otherValues: Record<string, unknown>) => Promise<void>;

/** Replaces all data on this device. If the app stops during the restore, the next start brings the old data back. */
export const restoreGuestBackup = (backup: GuestBackupPayload, replace: ReplaceFinance): Promise<void> =>
  runWithoutPhotoCleanup(async () => {
    const { finance, keepsakes, receipts, media } = readDeviceBackup(backup);
    if (!documentsFolder) throw new Error('Không tìm được vùng lưu trữ trên thiết bị.');
    await rollBackRestore();
    const oldKeepsakes = await listKeepsakes(guestOwnerId);
    const currentPhotoUris = new Map(oldKeepsakes.map(({ id, photoUri }) => [id, photoUri]));
    const { missingReceipts, changedReceipts } = await compareReceipts(receipts);
    const photosAsBase64 = [
      ...missingReceipts.map(({ imageBase64 }) => imageBase64),
      ...keepsakes.map(({ photoUri }) => (photoUri ? media[photoUri]! : '')),
    ];
    const totalPhotoTextLength = photosAsBase64.reduce(
      (sum, photo) => sum + photo.length,
      JSON.stringify(finance).length,
    );
    // The restore needs about twice as much free space as the size of the data.
    requirePhotoWriteSpace(await getFreeSpace(), 2 * totalPhotoTextLength);

    const writtenPhotoUris: string[] = [];
    try {
      const restoredKeepsakes: Keepsake[] = [];
      for (const keepsake of keepsakes) {
        let photoUri = currentPhotoUris.get(keepsake.id) ?? null;
        if (keepsake.photoUri) {
          photoUri = await writeKeepsakePhoto(guestOwnerId, fromBase64(media[keepsake.photoUri]!));
          writtenPhotoUris.push(photoUri);
        }
        restoredKeepsakes.push({ ...keepsake, photoUri });
      }
      await writeRestoreJournal({
        oldKeepsakes,
        newKeepsakes: restoredKeepsakes.map(({ id }) => id),
        newReceipts: missingReceipts.map(({ transactionId }) => transactionId),
      });
      await replaceKeepsakesForOwner(guestOwnerId, restoredKeepsakes);
      for (const receipt of missingReceipts) await saveGuestReceipt(receipt);
      await replace(finance, emptyRestoreJournal);
    } catch (error) {
      try {
        await rollBackRestore();
      } catch (cause) {
        throw new Error(
          'Khôi phục thất bại và không hoàn tác được danh sách kỷ vật. Ảnh phục hồi được giữ lại để tránh mất dữ liệu.',
          { cause },
        );
      }
      for (const uri of writtenPhotoUris) await deleteFile(uri).catch(() => {});
      throw error;
    }
    // The restore has already succeeded, so errors during the cleanup are ignored.
    await cleanUpReceipts(finance, changedReceipts).catch(() => {});
  });

/** Finds receipts in the backup that are missing or different on the device. */
async function compareReceipts(receipts: GuestReceipt[]) {
  const missingReceipts: GuestReceipt[] = [];
  const changedReceipts: GuestReceipt[] = [];
  for (const receipt of receipts) {
    const storedReceipt = await getGuestReceipt(receipt.transactionId).catch(() => null);
    if (!storedReceipt) missingReceipts.push(receipt);
    else if (JSON.stringify(storedReceipt) !== JSON.stringify(receipt)) changedReceipts.push(receipt);
  }
  return { missingReceipts, changedReceipts };
}

async function cleanUpReceipts(
  { transactions }: GuestFinance,
  changedReceipts: GuestReceipt[],
): Promise<void> {
  const transactionIds = new Set(transactions.map(({ id }) => id));
  for (const id of await listGuestReceiptIds()) if (!transactionIds.has(id)) await deleteGuestReceipt(id);
  for (const receipt of changedReceipts) await saveGuestReceipt(receipt);
}
