import { randomUuid } from './encryption';
import { cacheFolder, writeBytes } from './files';
import { getImageSize } from './images';
import type { PhotoOptions, PickedFile, PickedPhoto } from './picker';

export async function pickPhoto(_options?: PhotoOptions): Promise<PickedPhoto | null> {
  const file = await chooseFile('image/*');
  if (!file) return null;
  const uri = await keep(file);
  const size = await getImageSize(uri).catch(() => ({ width: 0, height: 0 }));
  return { uri, ...size, size: file.size, mimeType: file.type };
}

export async function pickFile(largest: number): Promise<PickedFile | null> {
  const file = await chooseFile('');
  if (!file) return null;
  if (file.size > largest) throw new Error('fileTooLarge');
  return { uri: await keep(file), name: file.name, size: file.size, mimeType: file.type || undefined };
}

async function chooseFile(accept: string): Promise<File | null> {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = accept;
  return new Promise((resolve) => {
    input.onchange = () => resolve(input.files?.[0] ?? null);
    input.oncancel = () => resolve(null);
    // A browser forgets a tap after some seconds. Unlike a click, this then says so.
    input.showPicker();
  });
}

/** Copied to the cache, as Android does, a picked file reads like every other one. */
async function keep(file: File): Promise<string> {
  const ending = /\.\w+$/.exec(file.name)?.[0] ?? '';
  const uri = `${cacheFolder}picked/${randomUuid()}${ending}`;
  await writeBytes(uri, new Uint8Array(await file.arrayBuffer()));
  return uri;
}
