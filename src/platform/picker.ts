import * as DocumentPicker from 'expo-document-picker';
import * as ImagePicker from 'expo-image-picker';

export type PickedPhoto = { uri: string; width: number; height: number; size?: number; mimeType?: string };

export type PhotoOptions = {
  /** 0 to 1; without it the photo stays as good as it is. */
  quality?: number;
  /** Lets the person crop the photo first, where the system has a tool for it. */
  crop?: boolean;
};

export type PickedFile = { uri: string; name: string; size?: number; mimeType?: string };

/** One photo of the person's choice, or null. The system's picker needs no permission. */
export async function pickPhoto(options?: PhotoOptions): Promise<PickedPhoto | null> {
  return photoOf(await ImagePicker.launchImageLibraryAsync(pickerOptions(options)));
}

/** The photo that was chosen while Android had ended the app behind the picker. */
export async function pendingPickedPhoto(): Promise<PickedPhoto | null> {
  const pending = await ImagePicker.getPendingResultAsync();
  if (pending && 'code' in pending) throw new Error(pending.message);
  return pending && photoOf(pending);
}

/** Needs the camera permission. */
export async function takePhotoWithSystemCamera(options?: PhotoOptions): Promise<PickedPhoto | null> {
  return photoOf(await ImagePicker.launchCameraAsync(pickerOptions(options)));
}

const pickerOptions = ({ quality = 1, crop = false }: PhotoOptions = {}): ImagePicker.ImagePickerOptions => ({
  mediaTypes: 'images',
  allowsEditing: crop,
  quality,
  exif: false,
});

function photoOf(result: ImagePicker.ImagePickerResult): PickedPhoto | null {
  const photo = result.assets?.[0];
  if (!photo) return null;
  const { uri, width, height, fileSize, mimeType } = photo;
  return { uri, width, height, size: fileSize, mimeType };
}

/** One file of the given MIME types, or of any, copied to where the app can read it. */
export async function pickFile(types?: string[]): Promise<PickedFile | null> {
  const result = await DocumentPicker.getDocumentAsync({ type: types ?? '*/*', base64: false });
  const file = result.assets?.[0];
  return file ? { uri: file.uri, name: file.name, size: file.size, mimeType: file.mimeType } : null;
}
