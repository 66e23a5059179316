/** Folder names of the photo stores, relative to the app's documents or cache folder. */
const folderNames = {
  capture: 'capture-drafts',
  receipt: 'receipt-drafts',
  keepsake: 'keepsakes',
  'keepsake copy': 'keepsake-cloud-cache',
};

type StoreName = keyof typeof folderNames;

/** Returns the root folder with a "/" at the end, or throws if it isn't a plain file URL. */
function checkRoot(root: string | null, store: StoreName): string {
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

/**
 * The folder with an owner's photos. It is deleted as a whole when the account is deleted. So the root and the owner
 * are checked, and can't lead to any other folder.
 */
export function ownerFolder(root: string | null, store: StoreName, owner: string): string {
  if (!/^[A-Za-z0-9_-]{1,128}$/.test(owner)) throw new Error(`Invalid ${store} owner`);
  return `${allOwnersFolder(root, store)}${owner}/`;
}

/** The folder that contains the folders of all owners. */
export const allOwnersFolder = (root: string | null, store: StoreName): string =>
  `${checkRoot(root, store)}${folderNames[store]}/`;

/** True if the file is in one of the folders, but not in a subfolder. The folders must end in "/". */
export const isDirectlyIn = (folders: string[], uri: string): boolean =>
  folders.some(
    (folder) =>
      uri.startsWith(folder) && /^[A-Za-z0-9_-]+(?:\.[A-Za-z0-9]+)*$/.test(uri.slice(folder.length)),
  );
