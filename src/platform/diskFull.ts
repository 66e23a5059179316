/** SQLite, Android's files, a browser and our own look at the free space each say it in their own way. */
export function isDiskFull(failure: unknown): boolean {
  if (!(failure instanceof Error)) return false;
  const { name, message, code } = failure as Error & { code?: unknown };
  return /disk is full|ENOSPC|QuotaExceeded/.test(`${name} ${code} ${message}`);
}
