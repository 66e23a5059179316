import type { FinanceExportData } from '@/src/ledger/financeExport';
import type { PhotoRecord } from '../countLostPhotos';

/** A field that contains the path or the name of a photo. */
export interface MediaSlot {
  record: Record<string, unknown>;
  field: 'receiptPath' | 'photoPath';
}

/** Returns the photo fields of all transactions and keepsakes, including empty fields. */
export function mediaSlots({ entries, keepsakes }: Pick<FinanceExportData, 'entries' | 'keepsakes'>) {
  const createMediaSlots = (records: object[], field: MediaSlot['field']) =>
    records.map((record): MediaSlot => ({ record: record as MediaSlot['record'], field }));
  return [...createMediaSlots(entries, 'receiptPath'), ...createMediaSlots(keepsakes, 'photoPath')];
}

/** Returns a copy of the data with a new value in each photo field. */
export async function replaceMediaNames(
  data: FinanceExportData,
  getNewName: (slot: MediaSlot) => Promise<unknown>,
): Promise<FinanceExportData> {
  const dataCopy = {
    ...data,
    entries: data.entries.map((entry) => ({ ...entry })),
    keepsakes: data.keepsakes.map((keepsake) => ({ ...keepsake })),
  };
  for (const slot of mediaSlots(dataCopy)) slot.record[slot.field] = await getNewName(slot);
  return dataCopy;
}

/** Returns an id for a photo field. It is the same in every export. */
export const getSlotId = ({ record, field }: MediaSlot) => `${field} of ${record.id}`;

/** The server path of each photo in an account, by the id from `getSlotId`. */
export type PhotoPaths = ReadonlyMap<string, string>;

export const getPhotoPaths = (data: FinanceExportData): PhotoPaths =>
  new Map(
    mediaSlots(data).flatMap((slot) => {
      const photoPath = slot.record[slot.field];
      return typeof photoPath === 'string' ? [[getSlotId(slot), photoPath]] : [];
    }),
  );

export const getPhotoRecords = (data: FinanceExportData): PhotoRecord[] =>
  mediaSlots(data).map((slot) => ({ id: getSlotId(slot), hasPhoto: slot.record[slot.field] != null }));

/** The photos of a backup. The keys are names such as "image:0", the values are base64. */
export type BackupMedia = Record<string, string>;

/** Adds a photo to `media` and returns its key. */
export function addPhotoToMedia(media: BackupMedia, photo: string): string {
  const name = `image:${Object.keys(media).length}`;
  media[name] = photo;
  return name;
}

export const isMediaName = (name: unknown): name is string =>
  typeof name === 'string' && /^image:\d+$/.test(name);

/** Returns the photo as base64, or null if it doesn't exist. */
export function getPhotoFromMedia(media: BackupMedia, name: string): string | null {
  const photo: unknown = Object.hasOwn(media, name) ? media[name] : null;
  return typeof photo === 'string' ? photo : null;
}
