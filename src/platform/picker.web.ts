/*
 * Lets the user choose a photo or file in the browser and copies it to the app's cache folder
 * under a random name. Both pickers wait for chooseFile, stop with null if nothing was chosen, and
 * otherwise return the URI from copyToCache.
 */
import { randomUuid } from './encryption';
import { cacheFolder, writeBytes } from './files';
import { getImageSize } from './images';
import type { PhotoOptions, PickedFile, PickedPhoto } from './picker';

export async function pickPhoto(_options?: PhotoOptions): Promise<PickedPhoto | null> {
  const file = await chooseFile('image/*');
  if (!file) return null;
  const uri = await copyToCache(file);
  // A picture whose size can't be found is still returned, with a width and height of 0.
  const size = await getImageSize(uri).catch(() => ({ width: 0, height: 0 }));
  return { uri, ...size, size: file.size, mimeType: file.type };
}

export async function pickFile(maxBytes: number): Promise<PickedFile | null> {
  const file = await chooseFile('');
  if (!file) return null;
  // This comes before the copy, because copyToCache loads the whole file into memory.
  if (file.size > maxBytes) throw new Error('fileTooLarge');
  return { uri: await copyToCache(file), name: file.name, size: file.size, mimeType: file.type || undefined };
}

async function chooseFile(accept: string): Promise<File | null> {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = accept;
  return new Promise((resolve) => {
    input.onchange = () => resolve(input.files?.[0] ?? null);
    input.oncancel = () => resolve(null);
    // Opens the browser's file dialog. Throws an error if the browser doesn't allow it.
    input.showPicker();
  });
}

/** Copies a file to the app's cache folder and returns its new URI. */
async function copyToCache(file: File): Promise<string> {
  const extension = /\.\w+$/.exec(file.name)?.[0] ?? '';
  const uri = `${cacheFolder}picked/${randomUuid()}${extension}`;
  await writeBytes(uri, new Uint8Array(await file.arrayBuffer()));
  return uri;
}
