import { File } from 'expo-file-system';
import { defaultDatabaseDirectory, openDatabaseAsync } from 'expo-sqlite';
import { databaseOpener } from './sharedDatabase';

export type { Database, OpenOptions, SqlValue, Statements } from './sharedDatabase';

export const openDatabase = databaseOpener(async (name) => {
  const connection = await openDatabaseAsync(name, { useNewConnection: true });
  return {
    execute: (script) => connection.execAsync(script),
    run: (sql, params) => connection.runAsync(sql, params),
    all: (sql, params) => connection.getAllAsync(sql, params),
    close: () => connection.closeAsync(),
  };
});

/** Looks without creating the file, as opening it would. */
export async function databaseExists(name: string): Promise<boolean> {
  return new File(`file://${defaultDatabaseDirectory}/${name}`).exists;
}

/** Tells when another tab holds the databases. A phone has no tabs, so here nobody is ever told. */
export function onDatabaseBusy(_listener: (busy: boolean) => void): () => void {
  return () => {};
}
