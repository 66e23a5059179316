/** A record of a backup that may have a photo. */
export interface PhotoPlace {
  id: string;
  hasPhoto: boolean;
}

/**
 * How many fewer photos there are after a restore. `held`: the records that have one now. A record that comes without one
 * keeps it.
 */
export function countPhotosGone(
  held: { has(id: string): boolean; size: number },
  places: PhotoPlace[],
): number {
  const after = places.filter(({ id, hasPhoto }) => hasPhoto || held.has(id)).length;
  return Math.max(0, held.size - after);
}
