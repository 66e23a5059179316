import * as DocumentPicker from 'expo-document-picker';
import { File } from 'expo-file-system';
import * as ImagePicker from 'expo-image-picker';
import { randomUuid } from './encryption';
import { cacheFolder, copyFile, deleteFile, getFileInfo, makeFolder } from './files';
import { raceWithTimeoutAndAbort } from './timeLimit';

/** A photo that the user has chosen. Its width and height are 0 if the file is invalid. */
export type PickedPhoto = { uri: string; width: number; height: number; size?: number; mimeType?: string };

export type PhotoOptions = {
  /** If true, the user can cut off parts of the photo. */
  crop?: boolean;
};

export type PickedFile = { uri: string; name: string; size?: number; mimeType?: string };

/** Lets the user choose a photo. Returns null if the user cancels. */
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
  // Android returns -1 as the size of an unreadable picture. This is changed to 0.
  return { uri, width: Math.max(width, 0), height: Math.max(height, 0), size: fileSize, mimeType };
}

/** Lets the user choose a file. Returns null if the user cancels. */
export async function pickFile(maxBytes: number): Promise<PickedFile | null> {
  // The file isn't copied here, because that would freeze the app.
  const result = await DocumentPicker.getDocumentAsync({ copyToCacheDirectory: false, base64: false });
  const file = result.assets?.[0];
  if (!file) return null;
  const { uri, name, size, mimeType } = file;
  if (size && size > maxBytes) throw new Error('fileTooLarge');
  return { uri: await copyToCache(uri, name), name, size, mimeType };
}

/** The time limit for copying a file, in milliseconds. */
const copyTimeoutMs = 300_000;

async function copyToCache(uri: string, name: string): Promise<string> {
  const folder = `${cacheFolder}picked/`;
  const copyUri = `${folder}${randomUuid()}${/\.\w+$/.exec(name)?.[0] ?? ''}`;
  await makeFolder(folder);
  const copyPickedFile = async () => {
    await new File(uri).copy(new File(copyUri));
    // If the copied file is empty, it is copied again in another way.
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
