/** Recognizes the disk-full errors of SQLite, Android, browsers and this app. */
export function isDiskFull(error: unknown): boolean {
  if (!(error instanceof Error)) return false;
  const { name, message, code } = error as Error & { code?: unknown };
  return /disk is full|ENOSPC|QuotaExceeded/.test(`${name} ${code} ${message}`);
}
