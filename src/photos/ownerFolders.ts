/** The names of the folders that contain the photos. */
const storeFolderNames = {
  capture: 'capture-drafts',
  receipt: 'receipt-drafts',
  keepsake: 'keepsakes',
  'keepsake copy': 'keepsake-cloud-cache',
};

type StoreName = keyof typeof storeFolderNames;

/** Returns the folder's URL with a "/" at the end. Throws if the URL is invalid. */
function validateRootFolder(root: string | null, store: StoreName): string {
  const folder = root?.replace(/\/?$/, '/') ?? '';
  if (!isPlainFileUrl(folder)) throw new Error(`Invalid ${store} directory root`);
  return folder;
}

function isPlainFileUrl(folder: string): boolean {
  if (/%2e|%2f|%5c|\\/i.test(folder)) return false;
  try {
    const { protocol, host, search, hash, href } = new URL(folder);
    return protocol === 'file:' && !host && !search && !hash && href === folder;
  } catch {
    return false;
  }
}

/** Returns the folder that contains an owner's photos. Throws if the owner's id is invalid. */
export function getOwnerFolder(root: string | null, store: StoreName, owner: string): string {
  if (!/^[A-Za-z0-9_-]{1,128}$/.test(owner)) throw new Error(`Invalid ${store} owner`);
  return `${getStoreFolder(root, store)}${owner}/`;
}

/** Returns the folder that contains the photos of all owners. */
export const getStoreFolder = (root: string | null, store: StoreName): string =>
  `${validateRootFolder(root, store)}${storeFolderNames[store]}/`;

/** True if the file is in one of the folders. Files in subfolders don't count. */
export const isFileDirectlyInFolders = (folders: string[], uri: string): boolean =>
  folders.some(
    (folder) =>
      uri.startsWith(folder) && /^[A-Za-z0-9_-]+(?:\.[A-Za-z0-9]+)*$/.test(uri.slice(folder.length)),
  );
