/** A record in a backup that may have a photo. */
export interface PhotoRecord {
  id: string;
  hasPhoto: boolean;
}

/** Returns how many photos would be deleted by a restore. */
export function countLostPhotos(
  idsWithPhoto: { has(id: string): boolean; size: number },
  restoredRecords: PhotoRecord[],
): number {
  const keptPhotoCount = restoredRecords.filter(
    ({ id, hasPhoto }) => hasPhoto || idsWithPhoto.has(id),
  ).length;
  return Math.max(0, idsWithPhoto.size - keptPhotoCount);
}
