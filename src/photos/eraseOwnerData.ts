import type { Database } from '@/src/platform/database';
import { deleteFolder } from '@/src/platform/files';
import { isOfflineCacheOwnerRetired } from '@/src/vault/ownerAccess';

interface OwnerData {
  store: 'Capture' | 'Keepsake';
  owner: string;
  folders: string[];
  database(): Promise<Database>;
  /** Maps each table to its column with the owner's id. */
  tables: Record<string, string>;
}

/**
 * Deletes an owner's photos, then the database rows that refer to them. The owner must be retired, so that no other
 * task uses the data.
 */
export async function purgeRetiredOwner({
  store,
  owner,
  folders,
  database,
  tables,
}: OwnerData): Promise<void> {
  if (!(await isOfflineCacheOwnerRetired(owner))) {
    throw new Error(`${store} owner must be retired before erasure`);
  }
  for (const folder of folders) await deleteFolder(folder);
  const db = await database();
  await db.transaction(async (tx) => {
    for (const [table, column] of Object.entries(tables)) {
      await tx.run(`DELETE FROM ${table} WHERE ${column} = ?`, [owner]);
    }
  });
  // Otherwise, the deleted rows would remain in the write-ahead log for a while.
  await db.all('PRAGMA wal_checkpoint(TRUNCATE)');
}
