import type { Database } from '@/src/platform/database';
import { deleteFolder } from '@/src/platform/files';
import { isOfflineCacheOwnerRetired } from '@/src/vault/ownerAccess';

interface Estate {
  store: 'Capture' | 'Keepsake';
  owner: string;
  folders: string[];
  database(): Promise<Database>;
  /** The tables with the column that names the owner. */
  tables: Record<string, string>;
}

/**
 * Erases an owner's photos, then the rows that name them. Nobody else touches them any more, since the owner is retired.
 */
export async function purgeRetiredOwner({ store, owner, folders, database, tables }: Estate): Promise<void> {
  if (!(await isOfflineCacheOwnerRetired(owner))) {
    throw new Error(`${store} owner must be retired before erasure`);
  }
  for (const folder of folders) await deleteFolder(folder);
  const opened = await database();
  await opened.transaction(async (tx) => {
    for (const [table, column] of Object.entries(tables)) {
      await tx.run(`DELETE FROM ${table} WHERE ${column} = ?`, [owner]);
    }
  });
  // A log of writes would keep the rows for a while.
  await opened.all('PRAGMA wal_checkpoint(TRUNCATE)');
}
