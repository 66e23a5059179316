/** Returns the root of the browser's private file system, which only this website can access. */
export async function openPrivateFolder(): Promise<FileSystemDirectoryHandle> {
  try {
    // Safari before version 26 can't write private files from a page, so photos and backups wouldn't work.
    if (!('createWritable' in FileSystemFileHandle.prototype)) throw new Error('Read-only');
    return await navigator.storage.getDirectory();
  } catch {
    // The private file system is missing in old browsers, on pages without HTTPS, and in some private windows.
    const error = new Error('This browser has no private file system, which TanDry needs to store its data.');
    throw Object.assign(error, { name: 'NoPrivateFilesError' });
  }
}
