/** Returns the root of the browser's private file system, which only this website can access. */
export async function openPrivateFolder(): Promise<FileSystemDirectoryHandle> {
  try {
    // In Safari before version 26, only a worker can write these files. Databases would work, but neither photos nor
    // backups.
    if (!('createWritable' in FileSystemFileHandle.prototype)) throw new Error('Read-only');
    return await navigator.storage.getDirectory();
  } catch {
    // The private file system is missing in old browsers, on pages without HTTPS, and in some private windows.
    const error = new Error('This browser has no private file system, which TanDry needs to store its data.');
    throw Object.assign(error, { name: 'NoPrivateFilesError' });
  }
}
