import type { Keepsake } from '@/src/keepsakes/keepsake';
import {
  readKeepsakePhoto,
  withKeepsakePhotoLease,
  writeKeepsakePhoto,
} from '@/src/keepsakes/keepsakePhotos';
import { listKeepsakes, replaceKeepsakesForOwner } from '@/src/keepsakes/keepsakeStore';
import { type GuestFinance, guestOwnerId } from '@/src/ledger/guestFinance';
import { requirePhotoWriteSpace } from '@/src/photos/photoPayload';
import { decodedSize } from '@/src/platform/base64';
import { fromBase64, randomBytes } from '@/src/platform/encryption';
import { deleteFile, documentsFolder, getFreeSpace } from '@/src/platform/files';
import {
  deleteGuestReceipt,
  type GuestReceipt,
  getGuestReceipt,
  listGuestReceiptIds,
  saveGuestReceipt,
} from '@/src/receipts/library/guestReceipts';
import { addMedia, type BackupMedia } from '../account/accountMedia';
import type { PhotoPlace } from '../countLostPhotos';
import { openBackupEnvelope, sealBackupEnvelope } from '../envelope/backupEncryption';
import { MIN_BACKUP_PASSWORD } from '../envelope/backupEnvelope';
import { type GoOnWithout, packPhotos } from '../packPhotos';
import { photoScale } from '../photoSizeLimits';
import { shareText } from '../sharedFiles';
import { readOwnBackup } from './readDeviceBackup';
import { goBack, noteWayBack, noWayBack } from './restoreJournal';
import type { GuestBackupPayload } from './validateGuestBackup';

const withPhotos = <Result>(task: () => Promise<Result>) => withKeepsakePhotoLease(guestOwnerId, task);

/**
 * Puts all that device-only mode keeps into one file, and hands that to the share sheet. Gives how many older photos found
 * no room in it; null when the person let go of it.
 */
export const exportGuestBackup = (
  finance: GuestFinance,
  password: string,
  goOnWithout: GoOnWithout,
): Promise<number | null> =>
  withPhotos(async () => {
    if (password.length < MIN_BACKUP_PASSWORD) throw new Error('Mật khẩu bản sao cần ít nhất 12 ký tự.');
    await goBack();
    const keepsakes = await listKeepsakes(guestOwnerId);
    const withPhoto = keepsakes.filter(({ photoUri }) => photoUri);
    // A removed entry leaves its receipt behind. That one neither takes room in the file nor keeps it from being made.
    const known = new Set(await listGuestReceiptIds());
    const withReceipt = finance.transactions.filter(({ id }) => known.has(id));
    const packed = await packPhotos<{ base64: string; receipt?: GuestReceipt }>(
      [
        ...withPhoto.map((keepsake) => ({
          of: keepsake,
          read: () => readKeepsakePhoto(guestOwnerId, keepsake.photoUri!).catch(() => null),
        })),
        ...withReceipt.map(({ id, title, occurredAt }) => ({
          of: { title, date: occurredAt },
          read: async () => {
            const receipt = await getGuestReceipt(id).catch(() => null);
            return receipt && { base64: receipt.imageBase64, receipt };
          },
        })),
      ],
      { finance, keepsakes },
      goOnWithout,
    );
    if (!packed) return null;

    const media: BackupMedia = {};
    const names = new Map(
      withPhoto.map(({ id }, index) => {
        const photo = packed.contents[index];
        return [id, photo ? addMedia(media, photo.base64) : null];
      }),
    );
    const payload: GuestBackupPayload = {
      finance,
      keepsakes: keepsakes.map((keepsake) => ({ ...keepsake, photoUri: names.get(keepsake.id) ?? null })),
      receipts: packed.contents.flatMap((photo) => photo?.receipt ?? []),
      media,
    };
    const [salt, nonce] = [randomBytes(32), randomBytes(12)];
    const text = await sealBackupEnvelope('tandry-guest-backup-v1', payload, password, salt, nonce);
    await shareText(guestOwnerId, text, 'tandry', 'application/octet-stream');
    return packed.leftOut;
  });

export async function decryptGuestBackup(text: string, password: string): Promise<GuestBackupPayload> {
  const payload = readOwnBackup(await openBackupEnvelope(text, 'tandry-guest-backup-v1', password));
  const scale = photoScale();
  for (const photo of Object.values<unknown>(payload.media)) {
    if (typeof photo !== 'string') throw new Error('Ảnh trong bản sao không hợp lệ.');
    scale.photo(decodedSize(photo));
  }
  for (const { imageBase64 } of payload.receipts) scale.receipt(decodedSize(imageBase64));
  return payload;
}

/** The entries and keepsakes that have a photo on this device. */
export async function listPhotoRecords({ transactions }: GuestFinance): Promise<Set<string>> {
  const withReceipt = new Set(await listGuestReceiptIds());
  const keepsakes = await listKeepsakes(guestOwnerId);
  const records = [
    ...transactions.filter(({ id }) => withReceipt.has(id)),
    ...keepsakes.filter(({ photoUri }) => photoUri),
  ];
  return new Set(records.map(({ id }) => id));
}

export function photoPlacesOf({ finance, keepsakes, receipts }: GuestBackupPayload): PhotoPlace[] {
  const withReceipt = new Set(receipts.map(({ transactionId }) => transactionId));
  return [
    ...finance.transactions.map(({ id }) => ({ id, hasPhoto: withReceipt.has(id) })),
    ...keepsakes.map(({ id, photoUri }) => ({ id, hasPhoto: photoUri !== null })),
  ];
}

/** Stores the finance document, and in the same moment other values of the sealed cache, by resource. */
export type ReplaceFinance = (finance: GuestFinance, alongside: Record<string, unknown>) => Promise<void>;

/**
 * Puts a backup in place of all that device-only mode keeps. The finance document comes last, and takes the way back with
 * it: a phone that stops before has its old data again at the next start, and one that stops after has the new. Records
 * that come without a photo keep the one that the device has for them.
 */
export const restoreGuestBackup = (backup: GuestBackupPayload, replace: ReplaceFinance): Promise<void> =>
  withPhotos(async () => {
    const { finance, keepsakes, receipts, media } = readOwnBackup(backup);
    if (!documentsFolder) throw new Error('Không tìm được vùng lưu trữ trên thiết bị.');
    await goBack();
    const oldKeepsakes = await listKeepsakes(guestOwnerId);
    const heldPhotos = new Map(oldKeepsakes.map(({ id, photoUri }) => [id, photoUri]));
    const { missing, changed } = await compareReceipts(receipts);
    const photos = [
      ...missing.map(({ imageBase64 }) => imageBase64),
      ...keepsakes.map(({ photoUri }) => (photoUri ? media[photoUri]! : '')),
    ];
    const letters = photos.reduce((sum, photo) => sum + photo.length, JSON.stringify(finance).length);
    // Sealing makes four letters of three, and a database keeps a copy of what it changes until the change is done.
    requirePhotoWriteSpace(await getFreeSpace(), 2 * letters);

    const written: string[] = [];
    try {
      const restored: Keepsake[] = [];
      for (const keepsake of keepsakes) {
        let photoUri = heldPhotos.get(keepsake.id) ?? null;
        if (keepsake.photoUri) {
          photoUri = await writeKeepsakePhoto(guestOwnerId, fromBase64(media[keepsake.photoUri]!));
          written.push(photoUri);
        }
        restored.push({ ...keepsake, photoUri });
      }
      await noteWayBack({
        oldKeepsakes,
        newKeepsakes: restored.map(({ id }) => id),
        newReceipts: missing.map(({ transactionId }) => transactionId),
      });
      await replaceKeepsakesForOwner(guestOwnerId, restored);
      for (const receipt of missing) await saveGuestReceipt(receipt);
      await replace(finance, noWayBack);
    } catch (failure) {
      try {
        await goBack();
      } catch (cause) {
        throw new Error(
          'Khôi phục thất bại và không hoàn tác được danh sách kỷ vật. Ảnh phục hồi được giữ lại để tránh mất dữ liệu.',
          { cause },
        );
      }
      for (const uri of written) await deleteFile(uri).catch(() => {});
      throw failure;
    }
    // The data are restored by now, whatever becomes of this.
    await tidyReceipts(finance, changed).catch(() => {});
  });

/** What the device lacks or can't read, and what it has otherwise. */
async function compareReceipts(receipts: GuestReceipt[]) {
  const missing: GuestReceipt[] = [];
  const changed: GuestReceipt[] = [];
  for (const receipt of receipts) {
    const held = await getGuestReceipt(receipt.transactionId).catch(() => null);
    if (!held) missing.push(receipt);
    else if (JSON.stringify(held) !== JSON.stringify(receipt)) changed.push(receipt);
  }
  return { missing, changed };
}

async function tidyReceipts({ transactions }: GuestFinance, changed: GuestReceipt[]): Promise<void> {
  const entries = new Set(transactions.map(({ id }) => id));
  for (const id of await listGuestReceiptIds()) if (!entries.has(id)) await deleteGuestReceipt(id);
  for (const receipt of changed) await saveGuestReceipt(receipt);
}
