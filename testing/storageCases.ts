import type * as database from '@/src/platform/database';
import type * as encryption from '@/src/platform/encryption';
import type * as files from '@/src/platform/files';
import type * as secrets from '@/src/platform/secrets';

export interface StorageModules {
  database: typeof database;
  files: typeof files;
  encryption: typeof encryption;
  secrets: typeof secrets;
}

interface StorageCase {
  name: string;
  /** The code of the test. It must not use anything outside this function. */
  run(platform: StorageModules): Promise<unknown>;
  expected: unknown;
}

/** Storage tests that run both in Node and in the browser. */
export const storageCases: StorageCase[] = [
  {
    name: 'database: returns rows, column names and the number of changed rows',
    run: async ({ database }) => {
      const existedBefore = await database.databaseExists('cases.db');
      const db = await database.openDatabase('cases.db', { useWriteAheadLog: true });
      await db.execute(`CREATE TABLE notes (id INTEGER PRIMARY KEY, text TEXT, photo BLOB);
        CREATE TABLE other (a);`);
      const upsertSql = `INSERT INTO notes VALUES (?, ?, ?)
        ON CONFLICT (id) DO UPDATE SET text = excluded.text, photo = excluded.photo`;
      await db.run(upsertSql, [1, 'cũ', null]);
      const replaceResult = await db.run(upsertSql, [
        1,
        "mới'); DROP TABLE notes; --",
        new Uint8Array([0, 255, 7]),
      ]);
      const note = await db.first<{ id: number; text: string; photo: Uint8Array }>('SELECT * FROM notes');
      return {
        exists: [existedBefore, await database.databaseExists('cases.db')],
        columns: [await db.columns('notes'), await db.columns('missing')],
        changes: [replaceResult.changes, (await db.run('DELETE FROM notes WHERE id = 2')).changes],
        note: note && { ...note, photo: [...note.photo] },
        nothing: await db.first('SELECT * FROM notes WHERE id = 2'),
        wrong: await db.all('SELECT nonsense FROM notes').catch((error) => /nonsense/.test(error.message)),
      };
    },
    expected: {
      exists: [false, true],
      columns: [['id', 'text', 'photo'], []],
      changes: [1, 0],
      note: { id: 1, text: "mới'); DROP TABLE notes; --", photo: [0, 255, 7] },
      nothing: null,
      wrong: true,
    },
  },
  {
    name: 'database: undoes a failed transaction, and delays other calls until it ends',
    run: async ({ database }) => {
      const [first, second, otherDatabase] = await Promise.all(
        ['turns.db', 'turns.db', 'elsewhere.db'].map((name) => database.openDatabase(name)),
      );
      const insertSql = 'INSERT INTO notes VALUES (?)';
      await first!.execute('CREATE TABLE notes (text)');
      await otherDatabase!.execute('CREATE TABLE notes (text)');
      let finishTransaction = () => {};
      const errorPromise = first!
        .transaction(async (tx) => {
          await tx.run(insertSql, ['lost']);
          await new Promise<void>((resolve) => {
            finishTransaction = resolve;
          });
          throw new Error('cancelled');
        })
        .catch((error) => error.message);
      const savePromise = second!.run(insertSql, ['kept']);
      const rowsPromise = first!.all('SELECT text FROM notes');
      // A transaction must not block other databases.
      await otherDatabase!.transaction((tx) => tx.run(insertSql, ['meanwhile']));
      finishTransaction();
      return { failed: await errorPromise, saved: await savePromise, rows: await rowsPromise };
    },
    expected: { failed: 'cancelled', saved: { changes: 1 }, rows: [{ text: 'kept' }] },
  },
  {
    name: 'secrets: stores, replaces and deletes short and long values',
    run: async ({ secrets }) => {
      const longText = 'Phở 🍜 "nóng"\n'.repeat(2500);
      const equalityResults = [];
      for (const value of ['', 'short', longText, 'pieces:3', `${longText}!`, 'short again']) {
        await secrets.setSecret('case.key_1-a', value);
        equalityResults.push((await secrets.getSecret('case.key_1-a')) === value);
      }
      await Promise.all([secrets.setSecret('race', longText), secrets.setSecret('race', 'last')]);
      await secrets.deleteSecret('case.key_1-a');
      await secrets.deleteSecret('case.key_1-a');
      return {
        read: equalityResults,
        race: await secrets.getSecret('race'),
        deleted: await secrets.getSecret('case.key_1-a'),
      };
    },
    expected: { read: [true, true, true, true, true, true], race: 'last', deleted: null },
  },
  {
    name: 'files: writes, replaces, copies, moves, lists and deletes files',
    run: async ({ files }) => {
      const folder = `${files.documentsFolder}cases/`;
      await files.writeText(`${folder}deep/note.txt`, 'cũ');
      await files.writeText(`${folder}deep/note.txt`, 'mới');
      await files.writeBase64(`${folder}photo`, 'AMgH');
      await files.copyFile(`${folder}deep/note.txt`, `${folder}copies/note.txt`);
      await files.moveFile(`${folder}photo`, `${folder}copies/photo`);
      const fileInfo = await files.getFileInfo(`${folder}deep/note.txt`);
      const listedFiles = await files.listFolder(`${folder}copies/`);
      const fileResults = {
        text: await files.readText(`${folder}copies/note.txt`),
        bytes: [...(await files.readBytes(`${folder}copies/photo`))],
        base64: await files.readBase64(`${folder}copies/photo`),
        size: fileInfo?.size,
        isRecent: Math.abs(Date.now() - (fileInfo?.modifiedAt ?? 0)) < 60_000,
        list: listedFiles
          .map(({ uri, name, size }) => [uri === `${folder}copies/${name}`, name, size])
          .sort(),
        onlyFiles: await files.listFolder(folder),
        deleted: [await files.getFileInfo(`${folder}photo`), await files.getFileInfo(`${folder}copies`)],
        unreadable: await files.readText(`${folder}photo`).catch(() => 'rejected'),
        hasRoom: (await files.getFreeSpace()) > 1_000_000,
      };
      await files.deleteFile(`${folder}missing/file`);
      await files.deleteFolder(folder);
      await files.deleteFolder(folder);
      return { ...fileResults, after: await files.listFolder(`${folder}copies/`) };
    },
    expected: {
      text: 'mới',
      bytes: [0, 200, 7],
      base64: 'AMgH',
      size: 5,
      isRecent: true,
      list: [
        [true, 'note.txt', 5],
        [true, 'photo', 3],
      ],
      onlyFiles: [],
      deleted: [null, null],
      unreadable: 'rejected',
      hasRoom: true,
      after: [],
    },
  },
  {
    name: 'encryption: decrypts its own output, but rejects changed data, other keys and other contexts',
    run: async ({ encryption }) => {
      const encodeUtf8 = (text: string) => new TextEncoder().encode(text);
      const [key, nonce, text] = [encryption.randomBytes(32), encryption.randomBytes(12), 'Cơm tấm 45.000 ₫'];
      const encryptedText = await encryption.encryptText(key, nonce, text, 'owner');
      const tamperedText = (encryptedText.startsWith('A') ? 'B' : 'A') + encryptedText.slice(1);
      const tryDecrypt = (withKey: Uint8Array, ciphertext: string, context: string) =>
        encryption.decryptText(withKey, nonce, ciphertext, context).catch(() => 'rejected');
      return {
        longer: encryption.fromBase64(encryptedText).length - encodeUtf8(text).length,
        opened: await tryDecrypt(key, encryptedText, 'owner'),
        rejected: [
          await tryDecrypt(key, tamperedText, 'owner'),
          await tryDecrypt(key, encryptedText, 'other'),
          await tryDecrypt(encryption.randomBytes(32), encryptedText, 'owner'),
        ],
        hash: encryption.toHex(await encryption.sha256(encodeUtf8('abc'))),
        uuid: /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/.test(
          encryption.randomUuid(),
        ),
      };
    },
    expected: {
      longer: 16,
      opened: 'Cơm tấm 45.000 ₫',
      rejected: ['rejected', 'rejected', 'rejected'],
      hash: 'ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad',
      uuid: true,
    },
  },
];
