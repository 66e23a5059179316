import * as DocumentPicker from 'expo-document-picker';
import { File } from 'expo-file-system';
import * as ImagePicker from 'expo-image-picker';
import { randomUuid } from './encryption';
import { cacheFolder, copyFile, deleteFile, getFileInfo, makeFolder } from './files';
import { raceWithTimeoutAndAbort } from './timeLimit';

/** A file that is no picture, or a broken one, is 0 wide and 0 high. */
export type PickedPhoto = { uri: string; width: number; height: number; size?: number; mimeType?: string };

export type PhotoOptions = {
  /** Lets the person crop the photo first, where the system has a tool for it. */
  crop?: boolean;
};

export type PickedFile = { uri: string; name: string; size?: number; mimeType?: string };

/** One photo of the person's choice, or null. The system's picker needs no permission. */
export async function pickPhoto({ crop = false }: PhotoOptions = {}): Promise<PickedPhoto | null> {
  const result = await ImagePicker.launchImageLibraryAsync({
    mediaTypes: 'images',
    allowsEditing: crop,
    quality: 1,
    exif: false,
  });
  const photo = result.assets?.[0];
  if (!photo) return null;
  const { uri, width, height, fileSize, mimeType } = photo;
  // Android gives -1 for a picture that it cannot read.
  return { uri, width: Math.max(width, 0), height: Math.max(height, 0), size: fileSize, mimeType };
}

/** One file of the person's choice, copied to where the app can read it. Fails when it is known to be larger than that. */
export async function pickFile(largest: number): Promise<PickedFile | null> {
  // The picker itself would copy on the thread that draws: with a file that lies in a cloud, the app hangs until it is here.
  const result = await DocumentPicker.getDocumentAsync({ copyToCacheDirectory: false, base64: false });
  const file = result.assets?.[0];
  if (!file) return null;
  const { uri, name, size, mimeType } = file;
  if (size && size > largest) throw new Error('fileTooLarge');
  return { uri: await keep(uri, name), name, size, mimeType };
}

/** A large file over a slow line. A cloud that stalls would keep the person waiting for good. */
const longestCopyMs = 300_000;

async function keep(uri: string, name: string): Promise<string> {
  const folder = `${cacheFolder}picked/`;
  const copy = `${folder}${randomUuid()}${/\.\w+$/.exec(name)?.[0] ?? ''}`;
  await makeFolder(folder);
  const fetch = async () => {
    await new File(uri).copy(new File(copy));
    // Some clouds send a stream. That has no length, so nothing was copied. The older way reads to the end, but keeps much
    // else that the app asks of the phone waiting.
    if (!(await getFileInfo(copy))?.size) await copyFile(uri, copy);
  };
  try {
    await raceWithTimeoutAndAbort(fetch, longestCopyMs);
    return copy;
  } catch (failure) {
    await deleteFile(copy);
    throw failure;
  }
}
