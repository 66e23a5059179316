import { eraseOwnerData } from '@/src/photos/eraseOwnerData';
import type { Database, SqlValue, Statements } from '@/src/platform/database';
import { fromBase64, randomUuid } from '@/src/platform/encryption';
import { deleteFile, readBytes } from '@/src/platform/files';
import { readOfflineCache } from '@/src/vault/offlineCache';
import { withLocalOwnerAccess } from '@/src/vault/ownerAccess';
import { createOwnerListeners } from './createOwnerListeners';
import { type Keepsake, type KeepsakeInput, type KeepsakePhotoCleanup, keepsakeColumns } from './keepsake';
import { keepsakeDatabase } from './keepsakeDatabase';
import { nextKeepsakePhotoUploadRequired, sameKeepsakeOutbox } from './keepsakeOutbox';
import {
  cleanupKeepsakePhotos,
  getKeepsakePhotoFolders,
  readKeepsakePhoto,
  withKeepsakePhotoLease,
  writeKeepsakePhoto,
} from './keepsakePhotos';

/*
 * Stores keepsakes in the device's database. For users with an account, it stores only changes that aren't on the
 * server yet.
 */

const changeListeners = createOwnerListeners();
export const onKeepsakesChanged = changeListeners.subscribe;

/** Cache key for the latest keepsakes from the server. */
export const keepsakesCacheKey = 'keepsakes';

/** Cache key for the data that is needed to undo an unfinished restore. */
export const restoreJournalCacheKey = 'restore-way-back';

const withKeepsakeDatabase = <T>(owner: string, task: (database: Database) => Promise<T>): Promise<T> =>
  withLocalOwnerAccess(owner, async () => task(await keepsakeDatabase()));

type Row = { [Field in keyof Keepsake]-?: SqlValue };

const keepsakeFields = Object.keys(keepsakeColumns) as (keyof Keepsake)[];
const columnNames = Object.values(keepsakeColumns);
const selectedColumnsSql = keepsakeFields.map((field) => `${keepsakeColumns[field]} AS ${field}`).join(', ');
const insertSql = `INSERT INTO keepsakes (${columnNames.join(', ')}) VALUES (${columnNames.map(() => '?').join(', ')})`;
const columnAssignments = columnNames
  .filter((column) => column !== 'id' && column !== 'user_id')
  .map((column) => `${column} = excluded.${column}`)
  .join(', ');

const createKeepsakeRow = (item: Keepsake): Row => {
  const values = keepsakeFields.map((field) => {
    const value = item[field] ?? null;
    return [field, typeof value === 'boolean' ? Number(value) : value];
  });
  return Object.fromEntries(values);
};

const getSqlValues = (item: Keepsake): SqlValue[] => Object.values(createKeepsakeRow(item));

function createKeepsakeFromRow({ version, photoUploadRequired, ...row }: Row): Keepsake {
  return {
    ...(row as Keepsake),
    ...(version !== null && { version: Number(version) }),
    ...(photoUploadRequired !== null && { photoUploadRequired: photoUploadRequired === 1 }),
  };
}

const loadKeepsakeRows = (owner: string): Promise<Row[]> =>
  withKeepsakeDatabase(owner, (database) =>
    database.all<Row>(`SELECT ${selectedColumnsSql} FROM keepsakes WHERE user_id = ? ORDER BY date DESC`, [
      owner,
    ]),
  );

async function loadKeepsake(database: Statements, { id, userId }: Keepsake): Promise<Keepsake | null> {
  const row = await database.first<Row>(
    `SELECT ${selectedColumnsSql} FROM keepsakes WHERE id = ? AND user_id = ?`,
    [id, userId],
  );
  return row && createKeepsakeFromRow(row);
}

/** Returns the user's keepsakes from the device's database, newest first. */
export const listKeepsakes = (owner: string): Promise<Keepsake[]> =>
  withKeepsakePhotoLease(owner, async () => {
    const items: Keepsake[] = [];
    for (const row of await loadKeepsakeRows(owner)) {
      const item = createKeepsakeFromRow(row);
      const isPhotoUnencrypted = item.photoUri && !item.photoUri.endsWith('.enc');
      items.push(isPhotoUnencrypted ? await encryptPhoto(item).catch(() => item) : item);
    }
    return items;
  });

/** Encrypts a photo from an older version of the app. */
async function encryptPhoto(item: Keepsake): Promise<Keepsake> {
  const { base64 } = await readKeepsakePhoto(item.userId, item.photoUri!);
  const photoUri = await writeKeepsakePhoto(item.userId, fromBase64(base64));
  const { changes } = await withKeepsakeDatabase(item.userId, (database) =>
    database.run('UPDATE keepsakes SET photo_uri = ? WHERE id = ? AND user_id = ? AND photo_uri = ?', [
      photoUri,
      item.id,
      item.userId,
      item.photoUri,
    ]),
  );
  return changes === 1 ? { ...item, photoUri } : item;
}

/** Saves a keepsake in the device's database. */
export const saveKeepsake = ({ pickedPhotoUri, ...input }: KeepsakeInput): Promise<Keepsake> =>
  withKeepsakePhotoLease(input.userId, async () => {
    const { id = randomUuid(), userId } = input;
    const encryptedUri = pickedPhotoUri
      ? await writeKeepsakePhoto(userId, await readBytes(pickedPhotoUri))
      : null;
    const item: Keepsake = {
      ...input,
      id,
      photoUri: encryptedUri ?? input.photoUri,
      photoUploadRequired: nextKeepsakePhotoUploadRequired({ ...input, pickedPhotoUri }),
    };
    try {
      const { changes } = await withKeepsakeDatabase(userId, (database) =>
        database.run(
          `${insertSql} ON CONFLICT (id) DO UPDATE SET ${columnAssignments} WHERE user_id = excluded.user_id`,
          getSqlValues(item),
        ),
      );
      if (changes !== 1) throw new Error('Không thể ghi đè món đồ của tài khoản khác.');
    } catch (error) {
      if (encryptedUri) await deleteFile(encryptedUri).catch(() => {});
      throw error;
    }
    changeListeners.notify(userId);
    return createKeepsakeFromRow(createKeepsakeRow(item));
  });

export const deleteKeepsake = (id: string, owner: string): Promise<void> =>
  withKeepsakePhotoLease(owner, async () => {
    const { changes } = await withKeepsakeDatabase(owner, (database) =>
      database.run('DELETE FROM keepsakes WHERE id = ? AND user_id = ?', [id, owner]),
    );
    if (changes > 0) changeListeners.notify(owner);
  });

/** Returns the stored keepsake, or null if it was deleted. */
export const readStoredKeepsake = (item: Keepsake): Promise<Keepsake | null> =>
  withKeepsakeDatabase(item.userId, (database) => loadKeepsake(database, item));

/**
 * Deletes a change from the device after the server has saved it. Returns false if the user has edited the keepsake
 * again.
 */
export async function acknowledgeKeepsake(item: Keepsake): Promise<boolean> {
  const isKeepsakeDeleted = await withKeepsakeDatabase(item.userId, (database) =>
    database.transaction(async (tx) => {
      if (!sameKeepsakeOutbox(item, await loadKeepsake(tx, item))) return false;
      await tx.run('DELETE FROM keepsakes WHERE id = ?', [item.id]);
      return true;
    }),
  );
  if (isKeepsakeDeleted) changeListeners.notify(item.userId);
  return isKeepsakeDeleted;
}

/** Replaces all keepsakes of the user. If an error occurs, nothing changes. */
export async function replaceKeepsakesForOwner(owner: string, items: Keepsake[]): Promise<void> {
  if (items.some(({ userId }) => userId !== owner)) {
    throw new Error('Bản sao chứa kỷ vật của tài khoản khác.');
  }
  await withKeepsakeDatabase(owner, (database) =>
    database.transaction(async (tx) => {
      await tx.run('DELETE FROM keepsakes WHERE user_id = ?', [owner]);
      for (const item of items) await tx.run(insertSql, getSqlValues(item));
    }),
  );
  changeListeners.notify(owner);
}

const getCleanupSqlValues = (
  owner: string,
  { itemId, obsoletePath, replacementPath }: KeepsakePhotoCleanup,
) => [owner, itemId, obsoletePath, replacementPath];

export const enqueueKeepsakePhotoCleanup = (owner: string, cleanup: KeepsakePhotoCleanup): Promise<void> =>
  withKeepsakeDatabase(owner, async (database) => {
    await database.run(
      `INSERT OR IGNORE INTO keepsake_photo_cleanup (user_id, item_id, obsolete_path, replacement_path)
       VALUES (?, ?, ?, ?)`,
      getCleanupSqlValues(owner, cleanup),
    );
  });

export const listKeepsakePhotoCleanup = (owner: string): Promise<KeepsakePhotoCleanup[]> =>
  withKeepsakeDatabase(owner, (database) =>
    database.all<KeepsakePhotoCleanup>(
      `SELECT item_id AS itemId, obsolete_path AS obsoletePath, replacement_path AS replacementPath
       FROM keepsake_photo_cleanup WHERE user_id = ?`,
      [owner],
    ),
  );

export const acknowledgeKeepsakePhotoCleanup = (
  owner: string,
  cleanup: KeepsakePhotoCleanup,
): Promise<void> =>
  withKeepsakeDatabase(owner, async (database) => {
    await database.run(
      `DELETE FROM keepsake_photo_cleanup
       WHERE user_id = ? AND item_id = ? AND obsolete_path = ? AND replacement_path = ?`,
      getCleanupSqlValues(owner, cleanup),
    );
  });

/** Deletes old photos that no keepsake uses. Returns their number, or null if the photos are in use by another task. */
export const collectKeepsakePhotoOrphans = (owner: string, now?: number): Promise<number | null> =>
  cleanupKeepsakePhotos(
    owner,
    async () => {
      const cachedKeepsakes = await readOfflineCache<Keepsake[]>(owner, keepsakesCacheKey);
      // Must be read before the keepsakes, so that no photo of an unfinished restore is deleted.
      const storedJournal = await readOfflineCache<{ oldKeepsakes: Keepsake[] } | null>(
        owner,
        restoreJournalCacheKey,
      );
      const otherKeepsakes = [
        ...(cachedKeepsakes?.value ?? []),
        ...(storedJournal?.value?.oldKeepsakes ?? []),
      ];
      // `listKeepsakes` can't be used here, because it waits until the cleanup has finished.
      const photoUris = [...otherKeepsakes, ...(await loadKeepsakeRows(owner))].map(
        ({ photoUri }) => photoUri,
      );
      return photoUris.filter((uri) => typeof uri === 'string');
    },
    now,
  );

/** Deletes all keepsakes and photos of a user from this device. */
export async function purgeRetiredKeepsakeOwner(owner: string): Promise<void> {
  await eraseOwnerData({
    storeName: 'Keepsake',
    owner,
    photoFolders: getKeepsakePhotoFolders(owner),
    database: keepsakeDatabase,
    ownerIdColumnByTable: { keepsakes: 'user_id', keepsake_photo_cleanup: 'user_id' },
  });
  changeListeners.notify(owner);
}
