/** The root of the files that a browser keeps for the app alone. */
export async function privateFiles(): Promise<FileSystemDirectoryHandle> {
  try {
    // Safari before 26 has files that only a worker can write: entries, but neither photos nor backups.
    if (!('createWritable' in FileSystemFileHandle.prototype)) throw new Error('Read-only');
    return await navigator.storage.getDirectory();
  } catch {
    // Missing in old browsers, on addresses without HTTPS, and in some private windows.
    const error = new Error('This browser keeps no private files, in which TanDry stores its data.');
    throw Object.assign(error, { name: 'NoPrivateFilesError' });
  }
}
