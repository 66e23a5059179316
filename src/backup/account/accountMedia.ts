import type { FinanceExportData } from '@/src/ledger/financeExport';
import type { PhotoRecord } from '../countLostPhotos';

/** A field of a record that refers to a photo. */
export interface MediaSlot {
  record: Record<string, unknown>;
  field: 'receiptPath' | 'photoPath';
}

/** Returns all photo fields of the data, including empty ones. */
export function mediaSlots({ entries, keepsakes }: Pick<FinanceExportData, 'entries' | 'keepsakes'>) {
  const createSlots = (records: object[], field: MediaSlot['field']) =>
    records.map((record): MediaSlot => ({ record: record as MediaSlot['record'], field }));
  return [...createSlots(entries, 'receiptPath'), ...createSlots(keepsakes, 'photoPath')];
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

/** Returns an id that is the same for this photo field in every export. */
export const getSlotId = ({ record, field }: MediaSlot) => `${field} of ${record.id}`;

/** The server paths of an account's photos, by the ids from `getSlotId`. */
export type PhotoPaths = ReadonlyMap<string, string>;

export const getPhotoPaths = (data: FinanceExportData): PhotoPaths =>
  new Map(
    mediaSlots(data).flatMap((slot) => {
      const path = slot.record[slot.field];
      return typeof path === 'string' ? [[getSlotId(slot), path]] : [];
    }),
  );

export const getPhotoRecords = (data: FinanceExportData): PhotoRecord[] =>
  mediaSlots(data).map((slot) => ({ id: getSlotId(slot), hasPhoto: slot.record[slot.field] != null }));

/** The photos of a backup. The keys are names such as "image:0", the values are base64. */
export type BackupMedia = Record<string, string>;

/** Adds a photo and returns its new name. */
export function addMedia(media: BackupMedia, photo: string): string {
  const name = `image:${Object.keys(media).length}`;
  media[name] = photo;
  return name;
}

export const isMediaName = (name: unknown): name is string =>
  typeof name === 'string' && /^image:\d+$/.test(name);

/** Returns the photo as base64, or null if there is no photo with that name. */
export function getMedia(media: BackupMedia, name: string): string | null {
  const photo: unknown = Object.hasOwn(media, name) ? media[name] : null;
  return typeof photo === 'string' ? photo : null;
}
