/** Opens the browser's private file system, which other websites can't read. */
export async function openPrivateFolder(): Promise<FileSystemDirectoryHandle> {
  try {
    // Old versions of Safari can't write files, so they aren't supported.
    if (!('createWritable' in FileSystemFileHandle.prototype)) throw new Error('Read-only');
    return await navigator.storage.getDirectory();
  } catch {
    // Old browsers and some private windows have no private file system.
    const error = new Error('This browser has no private file system, which TanDry needs to store its data.');
    throw Object.assign(error, { name: 'NoPrivateFilesError' });
  }
}
