/** The root of the files that a browser keeps for the app alone. */
export async function privateFiles(): Promise<FileSystemDirectoryHandle> {
  try {
    return await navigator.storage.getDirectory();
  } catch {
    // Missing in old browsers, on addresses without HTTPS, and in some private windows.
    const error = new Error('This browser keeps no private files, in which TanDry stores its data.');
    throw Object.assign(error, { name: 'NoPrivateFilesError' });
  }
}
