import { openDatabase } from '@/src/platform/database';
import { memoizeAsync } from '@/src/platform/memoizeAsync';

/** The table capture_ocr_intents lists photos from older versions of the app. */
const createTablesSql = `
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

export const openCaptureDatabase = memoizeAsync(async () => {
  const database = await openDatabase('tandry-capture.db', { useWriteAheadLog: true });
  await database.execute(createTablesSql);
  return database;
});
