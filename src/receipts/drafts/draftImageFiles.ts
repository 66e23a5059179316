import { getOwnerFolder, getStoreFolder } from '@/src/photos/ownerFolders';

const uuidPattern = '[a-f0-9]{8}-(?:[a-f0-9]{4}-){3}[a-f0-9]{12}';
const imageNamePattern = new RegExp(`^(${uuidPattern})\\.(?:jpg|jpeg|png|webp)$`, 'i');
/** Matches temporary files from older versions of the app. */
const temporaryNamePattern = new RegExp(`^(${uuidPattern})-${uuidPattern}\\.tmp$`, 'i');

export const isDraftId = (id: string): boolean => new RegExp(`^${uuidPattern}$`, 'i').test(id);

/** Returns the id of the receipt draft that a photo belongs to. */
export const getDraftIdFromFileName = (name: string): string | null =>
  (imageNamePattern.exec(name) ?? temporaryNamePattern.exec(name))?.[1] ?? null;

/** True if the photo belongs to this owner and this draft. */
export function receiptImageIsOwned(
  documents: string | null,
  owner: string,
  draftId: string,
  uri: string,
): boolean {
  return [getOwnerFolder(documents, 'receipt', owner), getStoreFolder(documents, 'receipt')].some(
    (folder) => uri.startsWith(folder) && imageNamePattern.exec(uri.slice(folder.length))?.[1] === draftId,
  );
}
