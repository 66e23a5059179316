/** A lesson that the user has completed. */
export interface LessonCompletion {
  owner: string;
  lessonId: string;
  version: number;
  xp: number;
  completedAt?: string;
  reviewedOffsets?: (7 | 30)[];
}

const XP_PER_LESSON = 20;

/** Adds a completed lesson, unless this version of the lesson was completed before. */
export function recordCompletion(
  completions: readonly LessonCompletion[],
  owner: string,
  lessonId: string,
  version: number,
): LessonCompletion[] {
  if (!owner || !lessonId || !Number.isSafeInteger(version) || version < 1) {
    throw new Error('Invalid completion identity');
  }
  const isRecorded = completions.some(
    (completion) =>
      completion.owner === owner && completion.lessonId === lessonId && completion.version === version,
  );
  return isRecorded ? [...completions] : [...completions, { owner, lessonId, version, xp: XP_PER_LESSON }];
}
