import * as DocumentPicker from 'expo-document-picker';
import { File } from 'expo-file-system';
import * as ImagePicker from 'expo-image-picker';
import { randomUuid } from './encryption';
import { cacheFolder, copyFile, deleteFile, getFileInfo, makeFolder } from './files';
import { raceWithTimeoutAndAbort } from './timeLimit';

/** Width and height are 0 if the file isn't a valid picture. */
export type PickedPhoto = { uri: string; width: number; height: number; size?: number; mimeType?: string };

export type PhotoOptions = {
  /** Lets the user crop the photo first, if the system supports it. */
  crop?: boolean;
};

export type PickedFile = { uri: string; name: string; size?: number; mimeType?: string };

/** Lets the user choose a photo. Returns null if the user cancels. Needs no permission. */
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
  // If Android can't read the picture, it returns -1 as width and height. This changes them to 0.
  return { uri, width: Math.max(width, 0), height: Math.max(height, 0), size: fileSize, mimeType };
}

/**
 * Lets the user choose a file and copies it to the cache. Returns null if the user cancels, and rejects if the file is
 * too large.
 */
export async function pickFile(maxBytes: number): Promise<PickedFile | null> {
  // The file is copied later, because the picker would freeze the app while it copies.
  const result = await DocumentPicker.getDocumentAsync({ copyToCacheDirectory: false, base64: false });
  const file = result.assets?.[0];
  if (!file) return null;
  const { uri, name, size, mimeType } = file;
  if (size && size > maxBytes) throw new Error('fileTooLarge');
  return { uri: await copyToCache(uri, name), name, size, mimeType };
}

/** The time limit for copying a file, which may first have to be downloaded from the user's cloud storage. */
const copyTimeoutMs = 300_000;

async function copyToCache(uri: string, name: string): Promise<string> {
  const folder = `${cacheFolder}picked/`;
  const copyUri = `${folder}${randomUuid()}${/\.\w+$/.exec(name)?.[0] ?? ''}`;
  await makeFolder(folder);
  const copyPickedFile = async () => {
    await new File(uri).copy(new File(copyUri));
    // If a cloud service doesn't report the file's length, copy() creates an empty file. Then copyFile() is used.
    if (!(await getFileInfo(copyUri))?.size) await copyFile(uri, copyUri);
  };
  try {
    await raceWithTimeoutAndAbort(copyPickedFile, copyTimeoutMs);
    return copyUri;
  } catch (error) {
    await deleteFile(copyUri);
    throw error;
  }
}
