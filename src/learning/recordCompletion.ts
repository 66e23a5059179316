/** One finished lesson. The progress store adds the time and the reviews to the entries that it keeps. */
export interface LessonCompletion {
  owner: string;
  lessonId: string;
  version: number;
  xp: number;
  completedAt?: string;
  reviewedOffsets?: (7 | 30)[];
}

const XP_PER_LESSON = 20;

/**
 * Adds the completion unless it is there already. The old entries are handed on themselves, not as copies:
 * the caller knows the new one by its being none of them.
 */
export function recordCompletion(
  completions: readonly LessonCompletion[],
  owner: string,
  lessonId: string,
  version: number,
): LessonCompletion[] {
  if (!owner || !lessonId || !Number.isSafeInteger(version) || version < 1) {
    throw new Error('Invalid completion identity');
  }
  const known = completions.some(
    (entry) => entry.owner === owner && entry.lessonId === lessonId && entry.version === version,
  );
  return known ? [...completions] : [...completions, { owner, lessonId, version, xp: XP_PER_LESSON }];
}
