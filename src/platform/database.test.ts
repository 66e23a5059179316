/*
 * Tests transactions, shared use, deletion and crash recovery of the database on a simulated phone
 * that is wiped before each test. failDatabase takes a function that gets the SQL text, or "OPEN",
 * and returns an error to cause or null. It is reset after each test, so that a failure can't leak
 * into the next one.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { openDatabase } from '@/src/platform/database';
import { failDatabase } from '@/testing/platform/database';
import { stopApp, testPhone, wipePhone } from '@/testing/testPhone';

const schema = 'CREATE TABLE notes (id INTEGER PRIMARY KEY)';

beforeEach(wipePhone);
afterEach(() => failDatabase(null));

test('saves all changes of a database transaction', async () => {
  const db = await openDatabase('notes.db');
  await db.execute(schema);
  let queryAfterEnd = db.all;
  const result = await db.transaction(async (tx) => {
    queryAfterEnd = tx.all;
    // Deliberately not awaited: a statement started before the callback returns must still be part
    // of the commit.
    void tx.run('INSERT INTO notes (id) VALUES (1)');
    return 'done';
  });
  expect(result).toBe('done');
  expect(await db.all('SELECT id FROM notes')).toEqual([{ id: 1 }]);
  await expect(queryAfterEnd('SELECT 1')).rejects.toThrow('The transaction is over.');
});

test('undoes a database transaction that fails', async () => {
  const db = await openDatabase('notes.db');
  await db.execute(schema);
  // The insert succeeds and just the commit fails, so row 1 must be undone. Finding row 2 alone at
  // the end also shows that the connection accepts a new transaction.
  failDatabase((sql) => (sql === 'COMMIT' ? new Error('disk full') : null));
  await expect(db.transaction((tx) => tx.run('INSERT INTO notes (id) VALUES (1)'))).rejects.toThrow(
    'disk full',
  );
  failDatabase(null);
  await db.transaction((tx) => tx.run('INSERT INTO notes (id) VALUES (2)'));
  expect(await db.all('SELECT id FROM notes')).toEqual([{ id: 2 }]);
});

test('keeps a database open until nobody uses it anymore', async () => {
  failDatabase((sql) => (sql === 'OPEN' ? new Error('no room') : null));
  await expect(openDatabase('notes.db')).rejects.toThrow('no room');
  failDatabase(null);

  const first = await openDatabase('notes.db');
  const second = await openDatabase('notes.db');
  await first.close();
  // A second close of the same handle must not count as the close of the other one, which is still
  // used below.
  await first.close();
  await expect(first.all('SELECT 1')).rejects.toThrow('The database is closed.');
  await second.execute(schema);
  await second.close();
  expect(await (await openDatabase('notes.db')).columns('notes')).toEqual(['id']);
});

test('deleted data is also removed from the database file', async () => {
  const file = join(testPhone.folder, 'documents', 'SQLite', 'notes.db');
  const db = await openDatabase('notes.db');
  await db.execute('CREATE TABLE notes (text)');
  await db.run('INSERT INTO notes VALUES (?)', ['Nhan cuoi']);
  // Shows that the search can find the text in the file; otherwise the check after the deletion
  // would prove nothing.
  expect(readFileSync(file, 'latin1')).toContain('Nhan cuoi');
  await db.run('DELETE FROM notes');
  expect(readFileSync(file, 'latin1')).not.toContain('Nhan cuoi');
});

test('keeps saved data after a crash', async () => {
  const db = await openDatabase('notes.db');
  await db.execute(schema);
  await db.run('INSERT INTO notes (id) VALUES (1)');
  const interrupted = db.transaction(async (tx) => {
    await tx.run('INSERT INTO notes (id) VALUES (2)');
    // Stops the app between two inserts of an open transaction, so row 2 must be gone after
    // reopening while the earlier row 1 remains.
    stopApp();
    await tx.run('INSERT INTO notes (id) VALUES (3)');
  });
  await expect(interrupted).rejects.toThrow();
  expect(await (await openDatabase('notes.db')).all('SELECT id FROM notes')).toEqual([{ id: 1 }]);
});
