/** SQLite, Android, browsers and the app's own check of the free space each report a full disk differently. */
export function isDiskFull(error: unknown): boolean {
  if (!(error instanceof Error)) return false;
  const { name, message, code } = error as Error & { code?: unknown };
  return /disk is full|ENOSPC|QuotaExceeded/.test(`${name} ${code} ${message}`);
}
