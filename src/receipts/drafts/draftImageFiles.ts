import { ownerFolder, sharedFolder } from '@/src/photos/ownerFolders';

const uuid = '[a-f0-9]{8}-(?:[a-f0-9]{4}-){3}[a-f0-9]{12}';
const imageName = new RegExp(`^(${uuid})\\.(?:jpg|jpeg|png|webp)$`, 'i');
/** Left behind by older versions, which copied under a name of their own first. */
const unfinishedName = new RegExp(`^(${uuid})-${uuid}\\.tmp$`, 'i');

export const isDraftId = (id: string): boolean => new RegExp(`^${uuid}$`, 'i').test(id);

/** The draft to which a file of the receipts' folders belongs, by its name. */
export const draftIdOf = (name: string): string | null =>
  (imageName.exec(name) ?? unfinishedName.exec(name))?.[1] ?? null;

/** Whether a photo belongs to this draft of this owner. Older versions kept the photos of all owners in one folder. */
export function receiptImageIsOwned(
  documents: string | null,
  owner: string,
  draftId: string,
  uri: string,
): boolean {
  return [ownerFolder(documents, 'receipt', owner), sharedFolder(documents, 'receipt')].some(
    (folder) => uri.startsWith(folder) && imageName.exec(uri.slice(folder.length))?.[1] === draftId,
  );
}
