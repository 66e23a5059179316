import type { PhotoOptions, PickedFile, PickedPhoto } from '@/src/platform/picker';

/** The photo and the file that the user picks next. Null means that the user cancels. */
export const fakePicker = {
  photo: null as PickedPhoto | null,
  file: null as PickedFile | null,
};

export const pickPhoto = async (_options?: PhotoOptions): Promise<PickedPhoto | null> => fakePicker.photo;
export const pickFile = async (_maxBytes: number): Promise<PickedFile | null> => fakePicker.file;
