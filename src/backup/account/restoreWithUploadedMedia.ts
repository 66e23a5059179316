interface RestoreSteps<Result> {
  /** Uploads the photos, and notes in the list where each lies. */
  prepare(uploaded: string[]): Promise<unknown>;
  validate(): Promise<unknown>;
  commit(): Promise<Result>;
  remove(paths: string[]): Promise<unknown>;
}

/**
 * Takes the photos away again when the restore stops before it is asked for. After that they stay: an answer that never
 * came may have been a yes, and then the data points at them.
 */
export async function restoreWithUploadedMedia<Result>({
  prepare,
  validate,
  commit,
  remove,
}: RestoreSteps<Result>): Promise<Result> {
  const uploaded: string[] = [];
  try {
    await prepare(uploaded);
    await validate();
  } catch (failure) {
    if (uploaded.length > 0) await remove(uploaded).catch(() => {});
    throw failure;
  }
  return commit();
}
