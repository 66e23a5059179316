/** Where each store keeps its photos, below the app's documents or its cache. */
const folders = {
  capture: 'capture-drafts',
  receipt: 'receipt-drafts',
  keepsake: 'keepsakes',
  'keepsake copy': 'keepsake-cloud-cache',
};

type Store = keyof typeof folders;

/** A folder of the app's own, by an address that means nothing but itself. Ends in "/". */
function ownRoot(root: string | null, store: Store): string {
  const folder = root?.replace(/\/?$/, '/') ?? '';
  if (!isPlainAddress(folder)) throw new Error(`Invalid ${store} directory root`);
  return folder;
}

function isPlainAddress(folder: string): boolean {
  if (/%2e|%2f|%5c|\\/i.test(folder)) return false;
  try {
    const { protocol, host, search, hash, href } = new URL(folder);
    return protocol === 'file:' && !host && !search && !hash && href === folder;
  } catch {
    return false;
  }
}

/**
 * Where a store keeps an owner's photos below `root`. The folder is erased whole when the account is deleted, so neither
 * the root nor the owner may lead anywhere else.
 */
export function ownerFolder(root: string | null, store: Store, owner: string): string {
  if (!/^[A-Za-z0-9_-]{1,128}$/.test(owner)) throw new Error(`Invalid ${store} owner`);
  return `${sharedFolder(root, store)}${owner}/`;
}

/** The folder of all owners. */
export const sharedFolder = (root: string | null, store: Store): string =>
  `${ownRoot(root, store)}${folders[store]}/`;

/** Whether a file lies directly in one of these folders, which end in "/". */
export const isDirectlyIn = (folders: string[], uri: string): boolean =>
  folders.some(
    (folder) =>
      uri.startsWith(folder) && /^[A-Za-z0-9_-]+(?:\.[A-Za-z0-9]+)*$/.test(uri.slice(folder.length)),
  );
