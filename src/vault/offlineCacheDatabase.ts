import { databaseExists, openDatabase } from '@/src/platform/database';
import { memoizeAsync } from '@/src/platform/memoizeAsync';

/** Returns the name of the database row that contains the changes to a long value. */
export const getChangesResourceName = (resource: string) => `${resource}/changes`;

const databaseSchema = `
  CREATE TABLE IF NOT EXISTS cached_resources (
    user_id TEXT NOT NULL,
    resource TEXT NOT NULL,
    nonce TEXT NOT NULL,
    ciphertext TEXT NOT NULL,
    updated_at TEXT NOT NULL,
    PRIMARY KEY (user_id, resource)
  );
  CREATE TRIGGER IF NOT EXISTS written_again AFTER UPDATE ON cached_resources BEGIN
    DELETE FROM cached_resources WHERE user_id = new.user_id AND resource = new.resource || '/changes';
  END;
  CREATE TABLE IF NOT EXISTS retired_cache_owners (user_id TEXT PRIMARY KEY NOT NULL);
`;

const databaseFileName = 'tandry-offline.db';

/** Whether the database file of the cache exists. */
export const hasOfflineCache = (): Promise<boolean> => databaseExists(databaseFileName);

export const offlineCacheDatabase = memoizeAsync(async () => {
  const database = await openDatabase(databaseFileName);
  await database.execute(databaseSchema);
  return database;
});
