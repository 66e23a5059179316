import { openDatabase } from '@/src/platform/database';
import { memoizeAsync } from '@/src/platform/memoizeAsync';

const createTablesSql = `
  CREATE TABLE IF NOT EXISTS keepsakes (
    id TEXT PRIMARY KEY NOT NULL,
    user_id TEXT NOT NULL,
    title TEXT NOT NULL,
    amount INTEGER NOT NULL,
    date TEXT NOT NULL,
    note TEXT NOT NULL,
    photo_uri TEXT,
    category TEXT NOT NULL,
    warranty_until TEXT,
    return_until TEXT
  );
  CREATE INDEX IF NOT EXISTS keepsakes_owner_idx ON keepsakes (user_id, date);
  CREATE TABLE IF NOT EXISTS keepsake_photo_cleanup (
    user_id TEXT NOT NULL,
    item_id TEXT NOT NULL,
    obsolete_path TEXT NOT NULL,
    replacement_path TEXT NOT NULL,
    PRIMARY KEY (user_id, item_id, obsolete_path, replacement_path)
  );
`;

/** Databases from older versions of the app may lack these columns. */
const columnsAddedLater = ['remote_version INTEGER', 'media_path TEXT', 'photo_upload_required INTEGER'];

export const keepsakeDatabase = memoizeAsync(async () => {
  const database = await openDatabase('tandry-keepsakes.db', { useWriteAheadLog: true });
  await database.execute(createTablesSql);
  const existingColumns = await database.columns('keepsakes');
  for (const column of columnsAddedLater) {
    if (!existingColumns.includes(column.split(' ')[0]!)) {
      await database.execute(`ALTER TABLE keepsakes ADD COLUMN ${column}`);
    }
  }
  return database;
});
