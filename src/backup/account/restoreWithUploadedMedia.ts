interface MediaRestoreSteps<Result> {
  /** Uploads the photos and adds their server paths to `uploadedPaths`. */
  prepare(uploadedPaths: string[]): Promise<unknown>;
  validate(): Promise<unknown>;
  commit(): Promise<Result>;
  remove(paths: string[]): Promise<unknown>;
}

/** Uploads photos, then restores the data that uses them. */
export async function restoreWithUploadedMedia<Result>({
  prepare,
  validate,
  commit,
  remove,
}: MediaRestoreSteps<Result>): Promise<Result> {
  const uploadedPaths: string[] = [];
  try {
    await prepare(uploadedPaths);
    await validate();
  } catch (error) {
    if (uploadedPaths.length > 0) await remove(uploadedPaths).catch(() => {});
    throw error;
  }
  return commit();
}
