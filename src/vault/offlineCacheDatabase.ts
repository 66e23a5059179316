import { databaseExists, openDatabase } from '@/src/platform/database';
import { sharedAttempt } from '@/src/platform/sharedAttempt';

/** The row of what has changed in a long value since its own row was written. It goes when that is written again. */
export const changesOf = (resource: string) => `${resource}/changes`;

const schema = `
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

const file = 'tandry-offline.db';

/** Looks without making the database: a new phone is known by having none. */
export const hasOfflineCache = (): Promise<boolean> => databaseExists(file);

export const offlineCacheDatabase = sharedAttempt(async () => {
  const database = await openDatabase(file);
  await database.execute(schema);
  return database;
});
