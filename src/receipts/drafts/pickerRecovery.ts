/*
 * Keeps at most one open picker attempt per owner in the capture database. `begin` writes the row
 * before `complete` can remove it, and a row that is still there makes `pending` return true. All
 * three go through `withPickerDatabase`, which checks the ids first and opens the database inside
 * the owner's local access.
 */
import type { Database } from '@/src/platform/database';
import { withLocalOwnerAccess } from '@/src/vault/ownerAccess';
import { openCaptureDatabase } from './captureDatabase';

/** Remembers whether the photo picker was open when the app was closed. */
export const pickerRecovery = {
  begin: (owner: string, operationId: string): Promise<void> =>
    withPickerDatabase([owner, operationId], async (database) => {
      await database.run(
        `INSERT INTO capture_picker_attempts (owner_id, operation_id) VALUES (?, ?)
         ON CONFLICT (owner_id) DO UPDATE SET operation_id = excluded.operation_id`,
        [owner, operationId],
      );
    }),

  complete: (owner: string, operationId: string): Promise<void> =>
    withPickerDatabase([owner, operationId], async (database) => {
      // The operation id must match too, so a late call can't remove a newer attempt: after
      // `begin(o, 'a')` and `begin(o, 'b')`, `complete(o, 'a')` deletes nothing.
      await database.run('DELETE FROM capture_picker_attempts WHERE owner_id = ? AND operation_id = ?', [
        owner,
        operationId,
      ]);
    }),

  pending: (owner: string): Promise<boolean> =>
    withPickerDatabase([owner], async (database) => {
      const attempt = await database.first('SELECT 1 FROM capture_picker_attempts WHERE owner_id = ?', [
        owner,
      ]);
      return attempt !== null;
    }),
};

async function withPickerDatabase<T>(
  ids: [owner: string, operationId?: string],
  task: (database: Database) => Promise<T>,
): Promise<T> {
  // A missing id is tested as an empty string, which fails the minimum length of 1.
  if (!ids.every((id) => /^[A-Za-z0-9_-]{1,200}$/.test(id ?? ''))) {
    throw new Error('Invalid picker recovery identity');
  }
  return withLocalOwnerAccess(ids[0], async () => task(await openCaptureDatabase()));
}
