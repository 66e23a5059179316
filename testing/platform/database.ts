import { existsSync, mkdirSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { Database } from 'node-sqlite3-wasm';
import { type Connection, createDatabaseOpener } from '@/src/platform/sharedDatabase';
import { testPhone } from '../testPhone';

export type { Database, OpenOptions, SqlValue, Statements } from '@/src/platform/sharedDatabase';

const getDatabasePath = (name: string) => join(testPhone.folder, 'documents', 'SQLite', name);
const openDatabases = new Set<Database>();
let openSharedDatabase = createDatabaseOpener(connect);

testPhone.stopListeners.add(() => {
  for (const database of openDatabases) database.close();
  openDatabases.clear();
  openSharedDatabase = createDatabaseOpener(connect);
});

export const openDatabase: ReturnType<typeof createDatabaseOpener> = (name, options) =>
  openSharedDatabase(name, options);

export async function databaseExists(name: string): Promise<boolean> {
  return existsSync(getDatabasePath(name));
}

export const onDatabaseBusy = (_listener: (busy: boolean) => void) => () => {};

type GetError = (sql: string, database: string) => Error | null;
let getSimulatedError: GetError | null = null;

/** Makes database statements fail if `when` returns an error for them. `failDatabase(null)` ends the simulation. */
export function failDatabase(when: GetError | null): void {
  getSimulatedError = when;
}

async function connect(name: string): Promise<Connection> {
  const runStatement = async <T>(sql: string, work: () => T): Promise<T> => {
    const error = getSimulatedError?.(sql, name);
    if (error) throw error;
    return work();
  };
  const database = await runStatement('OPEN', () => {
    mkdirSync(dirname(getDatabasePath(name)), { recursive: true });
    return new Database(getDatabasePath(name));
  });
  openDatabases.add(database);
  return {
    execute: (script) => runStatement(script, () => database.exec(script)),
    run: (sql, params) => runStatement(sql, () => ({ changes: database.run(sql, params).changes })),
    all: (sql, params) => runStatement(sql, () => database.all(sql, params)),
    async close() {
      openDatabases.delete(database);
      database.close();
    },
  };
}
