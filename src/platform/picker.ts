import * as DocumentPicker from 'expo-document-picker';
import * as ImagePicker from 'expo-image-picker';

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

/** One file of the given MIME types, or of any, copied to where the app can read it. */
export async function pickFile(types?: string[]): Promise<PickedFile | null> {
  const result = await DocumentPicker.getDocumentAsync({ type: types ?? '*/*', base64: false });
  const file = result.assets?.[0];
  return file ? { uri: file.uri, name: file.name, size: file.size, mimeType: file.mimeType } : null;
}
