import type { Database } from '@/src/platform/database';
import { deleteFolder } from '@/src/platform/files';
import { isOfflineCacheOwnerRetired } from '@/src/vault/ownerAccess';

interface OwnerData {
  storeName: 'Capture' | 'Keepsake';
  owner: string;
  photoFolders: string[];
  database(): Promise<Database>;
  /** For each database table, the name of the column with the owner's id. */
  ownerIdColumnByTable: Record<string, string>;
}

/**
 * Deletes an owner's photos and the database rows that refer to them. Throws if other tasks can still use the owner's
 * data.
 */
export async function eraseOwnerData({
  storeName,
  owner,
  photoFolders,
  database,
  ownerIdColumnByTable,
}: OwnerData): Promise<void> {
  if (!(await isOfflineCacheOwnerRetired(owner))) {
    throw new Error(`${storeName} owner must be retired before erasure`);
  }
  for (const folder of photoFolders) await deleteFolder(folder);
  const ownerDatabase = await database();
  await ownerDatabase.transaction(async (tx) => {
    for (const [table, column] of Object.entries(ownerIdColumnByTable)) {
      await tx.run(`DELETE FROM ${table} WHERE ${column} = ?`, [owner]);
    }
  });
  // Removes the deleted rows from the write-ahead log too.
  await ownerDatabase.all('PRAGMA wal_checkpoint(TRUNCATE)');
}
