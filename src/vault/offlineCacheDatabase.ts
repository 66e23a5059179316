import { openDatabase } from '@/src/platform/database';
import { sharedAttempt } from '@/src/platform/sharedAttempt';

const schema = `
  CREATE TABLE IF NOT EXISTS cached_resources (
    user_id TEXT NOT NULL,
    resource TEXT NOT NULL,
    nonce TEXT NOT NULL,
    ciphertext TEXT NOT NULL,
    updated_at TEXT NOT NULL,
    PRIMARY KEY (user_id, resource)
  );
  CREATE TABLE IF NOT EXISTS retired_cache_owners (user_id TEXT PRIMARY KEY NOT NULL);
`;

export const offlineCacheDatabase = sharedAttempt(async () => {
  const database = await openDatabase('tandry-offline.db');
  await database.execute(schema);
  return database;
});
