interface MediaRestoreSteps<Result> {
  /** Uploads the photos and adds their server paths to `uploadedPaths`. */
  prepare(uploadedPaths: string[]): Promise<unknown>;
  validate(): Promise<unknown>;
  commit(): Promise<Result>;
  remove(paths: string[]): Promise<unknown>;
}

/** Deletes the uploaded photos if the restore fails before `commit`. Later, the restored data may already use them. */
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
