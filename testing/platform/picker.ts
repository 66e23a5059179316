import type { PhotoOptions, PickedFile, PickedPhoto } from '@/src/platform/picker';

/** What the person picks next; null: they go back without a choice. */
export const picks = {
  photo: null as PickedPhoto | null,
  file: null as PickedFile | null,
};

export const pickPhoto = async (_options?: PhotoOptions): Promise<PickedPhoto | null> => picks.photo;
export const pickFile = async (_largest: number): Promise<PickedFile | null> => picks.file;
