import type { FinanceExportData } from './financeExport';

/** A field that names a photo. */
interface MediaSlot {
  record: Record<string, unknown>;
  field: 'receiptPath' | 'photoPath';
}

/** All fields that name photos, filled or not, in the order in which photos are numbered. */
export function mediaSlots({ entries, keepsakes }: Pick<FinanceExportData, 'entries' | 'keepsakes'>) {
  const slots = (records: object[], field: MediaSlot['field']) =>
    records.map((record): MediaSlot => ({ record: record as MediaSlot['record'], field }));
  return [...slots(entries, 'receiptPath'), ...slots(keepsakes, 'photoPath')];
}

/** The data with the photos named anew, one after another. */
export async function renameMedia(
  data: FinanceExportData,
  rename: (name: unknown) => Promise<string>,
): Promise<FinanceExportData> {
  const renamed = {
    ...data,
    entries: data.entries.map((entry) => ({ ...entry })),
    keepsakes: data.keepsakes.map((keepsake) => ({ ...keepsake })),
  };
  for (const { record, field } of mediaSlots(renamed)) {
    if (record[field] != null) record[field] = await rename(record[field]);
  }
  return renamed;
}

/** By the names that stand in the place of photos within a backup. */
export type BackupMedia = Record<string, string>;

export const mediaName = (index: number) => `image:${index}`;
export const isMediaName = (name: unknown): name is string =>
  typeof name === 'string' && /^image:\d+$/.test(name);

/** The photo's base64, or null. */
export function mediaOf(media: BackupMedia, name: string): string | null {
  const photo: unknown = Object.hasOwn(media, name) ? media[name] : null;
  return typeof photo === 'string' ? photo : null;
}
