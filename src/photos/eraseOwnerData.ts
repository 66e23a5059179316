import type { Database } from '@/src/platform/database';
import { deleteFolder } from '@/src/platform/files';
import { isOfflineCacheOwnerRetired } from '@/src/vault/ownerAccess';

interface OwnerData {
  storeName: 'Capture' | 'Keepsake';
  owner: string;
  photoFolders: string[];
  database(): Promise<Database>;
  /** For each table: the name of the column that contains the owner's id. */
  ownerIdColumnByTable: Record<string, string>;
}

/** Deletes all photos and database rows of an owner. */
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
  // Deleted rows can remain in SQLite's log file. This empties the file.
  await ownerDatabase.all('PRAGMA wal_checkpoint(TRUNCATE)');
}
