import type { FinanceExportData } from '@/src/ledger/financeExport';
import type { PhotoPlace } from '../countLostPhotos';

/** A field that names a photo. */
export interface MediaSlot {
  record: Record<string, unknown>;
  field: 'receiptPath' | 'photoPath';
}

/** All fields that name photos, filled or not, in the order in which photos are numbered. */
export function mediaSlots({ entries, keepsakes }: Pick<FinanceExportData, 'entries' | 'keepsakes'>) {
  const slots = (records: object[], field: MediaSlot['field']) =>
    records.map((record): MediaSlot => ({ record: record as MediaSlot['record'], field }));
  return [...slots(entries, 'receiptPath'), ...slots(keepsakes, 'photoPath')];
}

/** The data with the photos named anew, one after another. Null: no photo. */
export async function renameMedia(
  data: FinanceExportData,
  rename: (slot: MediaSlot) => Promise<unknown>,
): Promise<FinanceExportData> {
  const renamed = {
    ...data,
    entries: data.entries.map((entry) => ({ ...entry })),
    keepsakes: data.keepsakes.map((keepsake) => ({ ...keepsake })),
  };
  for (const slot of mediaSlots(renamed)) slot.record[slot.field] = await rename(slot);
  return renamed;
}

/** The same name in every document that has the record. */
export const placeOf = ({ record, field }: MediaSlot) => `${field} of ${record.id}`;

/** Where the photos of an account lie. */
export type HeldPhotos = ReadonlyMap<string, string>;

export const heldPhotosOf = (data: FinanceExportData): HeldPhotos =>
  new Map(
    mediaSlots(data).flatMap((slot) => {
      const path = slot.record[slot.field];
      return typeof path === 'string' ? [[placeOf(slot), path]] : [];
    }),
  );

export const mediaPlacesOf = (data: FinanceExportData): PhotoPlace[] =>
  mediaSlots(data).map((slot) => ({ id: placeOf(slot), hasPhoto: slot.record[slot.field] != null }));

/** By the names that stand in the place of photos within a backup. */
export type BackupMedia = Record<string, string>;

/** Names the photos one after another, and gives the name. */
export function addMedia(media: BackupMedia, photo: string): string {
  const name = `image:${Object.keys(media).length}`;
  media[name] = photo;
  return name;
}

export const isMediaName = (name: unknown): name is string =>
  typeof name === 'string' && /^image:\d+$/.test(name);

/** The photo's base64, or null. */
export function mediaOf(media: BackupMedia, name: string): string | null {
  const photo: unknown = Object.hasOwn(media, name) ? media[name] : null;
  return typeof photo === 'string' ? photo : null;
}
