import { sha256, toHex } from '@/src/platform/encryption';
import { createOwnerLock } from '@/src/platform/locks';
import { type Keepsake, type KeepsakeInput, type KeepsakePhotoCleanup, keepsakeColumns } from './keepsake';

/* The outbox contains changes to keepsakes that must still be sent to the server. */

/** Thrown if a keepsake is saved on the device, but not yet on the server. */
export class KeepsakePendingError extends Error {
  override name = 'KeepsakePendingError';

  constructor(override readonly cause: unknown) {
    super('Kỷ vật đã lưu trên điện thoại và đang chờ xác nhận đồng bộ.');
  }
}

type PhotoState = Pick<KeepsakeInput, 'photoUri' | 'pickedPhotoUri' | 'photoUploadRequired'>;

/** Returns true if the photo must be uploaded. */
export const nextKeepsakePhotoUploadRequired = (item: PhotoState): boolean =>
  Boolean(item.pickedPhotoUri || (item.photoUploadRequired ?? item.photoUri));

export function planKeepsakePhotoReplay(item: PhotoState & Pick<Keepsake, 'mediaPath'>): {
  uploadUri: string | null;
  mediaPath: string | null;
} {
  const needsPhotoUpload = nextKeepsakePhotoUploadRequired(item);
  if (needsPhotoUpload && !item.photoUri) throw new Error('Missing pending photo.');
  return { uploadUri: needsPhotoUpload ? item.photoUri : null, mediaPath: item.mediaPath ?? null };
}

/** Combines two lists. Items of `base` are replaced by `replacingItems` with the same id. */
export function mergeKeepsakeOutbox<Item extends Pick<Keepsake, 'id'>>(
  base: Item[],
  replacingItems: Item[],
): Item[] {
  const replacedItemIds = new Set(replacingItems.map(({ id }) => id));
  return [...base.filter(({ id }) => !replacedItemIds.has(id)), ...replacingItems];
}

const keepsakeFields = Object.keys(keepsakeColumns) as (keyof Keepsake)[];

export const sameKeepsakeOutbox = (item: Keepsake, stored: Keepsake | null): boolean =>
  stored !== null && keepsakeFields.every((field) => item[field] === stored[field]);

/** These fields can be different on the device and on the server. */
const excludedFields: (keyof Keepsake)[] = [
  'date',
  'photoUri',
  'version',
  'mediaPath',
  'photoUploadRequired',
];
const comparedFields = keepsakeFields.filter((field) => !excludedFields.includes(field));

/** Returns true if the server has already saved this change. */
export const isKeepsakeReplayConfirmed = (
  change: Keepsake,
  serverItem: Keepsake,
  mediaPath: string | null,
): boolean =>
  (serverItem.version ?? 0) > (change.version ?? 0) &&
  serverItem.mediaPath === mediaPath &&
  comparedFields.every((field) => serverItem[field] === change[field]) &&
  Date.parse(serverItem.date) === Date.parse(change.date);

const isValidId = (id: string) => /^[a-zA-Z0-9_-]+$/.test(id);

/** Returns the server path of a photo. The same photo always gets the same path. */
export async function keepsakePhotoPath(
  owner: string,
  itemId: string,
  bytes: Uint8Array,
  extension: 'jpg' | 'png' | 'webp',
): Promise<string> {
  if (!isValidId(owner) || !isValidId(itemId)) throw new Error('Invalid photo owner or item ID.');
  return `${owner}/keepsakes/${itemId}-${toHex(await sha256(bytes))}.${extension}`;
}

/** Returns the file name of the local copy of a server photo. */
export async function keepsakeCacheFileName(itemId: string, path: string): Promise<string> {
  if (!isValidId(itemId)) throw new Error('Invalid keepsake cache ID.');
  const [, extension = 'jpg'] = /\.(jpe?g|png|webp)$/i.exec(path) ?? [];
  const pathHash = toHex(await sha256(new TextEncoder().encode(path)));
  return `${itemId}-${pathHash}.${extension.toLowerCase()}`;
}

/** Returns true if no keepsake uses the old photo anymore. */
export function canCleanupKeepsakePhoto(
  owner: string,
  { itemId, obsoletePath, replacementPath }: KeepsakePhotoCleanup,
  serverItems: Keepsake[],
  pendingItems: Keepsake[],
): boolean {
  const ownerFolder = `${owner}/keepsakes/`;
  const isOwnedPath = (path: string) =>
    path.startsWith(ownerFolder) && /^(?!.*\.\.)[a-zA-Z0-9_.-]+$/.test(path.slice(ownerFolder.length));
  return (
    isValidId(owner) &&
    isOwnedPath(obsoletePath) &&
    isOwnedPath(replacementPath) &&
    obsoletePath !== replacementPath &&
    serverItems.some(({ id, mediaPath }) => id === itemId && mediaPath === replacementPath) &&
    ![...serverItems, ...pendingItems].some(({ mediaPath }) => mediaPath === obsoletePath)
  );
}

/** Runs only one task per user at a time. Never call this function within such a task. */
export const withKeepsakeOwnerLock = createOwnerLock();
