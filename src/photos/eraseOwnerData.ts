import type { Database } from '@/src/platform/database';
import { deleteFolder } from '@/src/platform/files';
import { isOfflineCacheOwnerRetired } from '@/src/vault/ownerAccess';

interface OwnerData {
  store: 'Capture' | 'Keepsake';
  owner: string;
  folders: string[];
  database(): Promise<Database>;
  /** For each database table, the name of the column with the owner's id. */
  ownerColumns: Record<string, string>;
}

/**
 * Deletes an owner's photos and the database rows that refer to them. Throws if other tasks can still use the owner's
 * data.
 */
export async function eraseOwnerData({
  store,
  owner,
  folders,
  database,
  ownerColumns,
}: OwnerData): Promise<void> {
  if (!(await isOfflineCacheOwnerRetired(owner))) {
    throw new Error(`${store} owner must be retired before erasure`);
  }
  for (const folder of folders) await deleteFolder(folder);
  const db = await database();
  await db.transaction(async (tx) => {
    for (const [table, column] of Object.entries(ownerColumns)) {
      await tx.run(`DELETE FROM ${table} WHERE ${column} = ?`, [owner]);
    }
  });
  // Removes the deleted rows from the write-ahead log too.
  await db.all('PRAGMA wal_checkpoint(TRUNCATE)');
}
