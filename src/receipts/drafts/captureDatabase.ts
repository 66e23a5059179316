import { openDatabase } from '@/src/platform/database';
import { memoizeAsync } from '@/src/platform/memoizeAsync';

/** Nothing writes intents any more; those of older versions still name photos that must stay. */
const tables = `
  CREATE TABLE IF NOT EXISTS capture_drafts (owner_id TEXT PRIMARY KEY NOT NULL, payload TEXT NOT NULL);
  CREATE TABLE IF NOT EXISTS capture_ocr_intents (
    owner_id TEXT NOT NULL,
    capture_id TEXT NOT NULL,
    payload TEXT NOT NULL,
    PRIMARY KEY (owner_id, capture_id)
  );
  CREATE TABLE IF NOT EXISTS capture_picker_attempts (
    owner_id TEXT PRIMARY KEY NOT NULL,
    operation_id TEXT NOT NULL
  );
`;

export const captureDatabase = memoizeAsync(async () => {
  const database = await openDatabase('tandry-capture.db', { wal: true });
  await database.execute(tables);
  return database;
});
