import { File } from 'expo-file-system';
import { defaultDatabaseDirectory, openDatabaseAsync } from 'expo-sqlite';
import { createDatabaseOpener } from './sharedDatabase';

export type { Database, OpenOptions, SqlValue, Statements } from './sharedDatabase';

export const openDatabase = createDatabaseOpener(async (name) => {
  const connection = await openDatabaseAsync(name, { useNewConnection: true });
  return {
    execute: (script) => connection.execAsync(script),
    run: (sql, params) => connection.runAsync(sql, params),
    all: (sql, params) => connection.getAllAsync(sql, params),
    close: () => connection.closeAsync(),
  };
});

/** Checks whether the database file exists, without creating it. */
export async function databaseExists(name: string): Promise<boolean> {
  return new File(`file://${defaultDatabaseDirectory}/${name}`).exists;
}

/** Does nothing on a phone. It is only needed in browsers, where two tabs can use the same database. */
export function onDatabaseBusy(_listener: (busy: boolean) => void): () => void {
  return () => {};
}
