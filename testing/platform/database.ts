import { existsSync, mkdirSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { Database } from 'node-sqlite3-wasm';
import { type Connection, databaseOpener } from '@/src/platform/sharedDatabase';
import { phone } from '../testPhone';

export type { Database, OpenOptions, SqlValue, Statements } from '@/src/platform/sharedDatabase';

const pathOf = (name: string) => join(phone.folder, 'documents', 'SQLite', name);
const open = new Set<Database>();
let opener = databaseOpener(connect);

phone.stops.add(() => {
  for (const database of open) database.close();
  open.clear();
  opener = databaseOpener(connect);
});

export const openDatabase: ReturnType<typeof databaseOpener> = (name, options) => opener(name, options);

export async function databaseExists(name: string): Promise<boolean> {
  return existsSync(pathOf(name));
}

export const onDatabaseBusy = (_listener: (busy: boolean) => void) => () => {};

type Failure = (sql: string, database: string) => Error | null;
let failure: Failure | null = null;

/**
 * Makes each statement fail for which `when` gives an error, "BEGIN IMMEDIATE", "COMMIT" and "ROLLBACK" of
 * transactions included, and opening a file, which is asked as "OPEN"; null ends it.
 */
export function failDatabase(when: Failure | null): void {
  failure = when;
}

async function connect(name: string): Promise<Connection> {
  const statement = async <T>(sql: string, work: () => T): Promise<T> => {
    const error = failure?.(sql, name);
    if (error) throw error;
    return work();
  };
  const database = await statement('OPEN', () => {
    mkdirSync(dirname(pathOf(name)), { recursive: true });
    return new Database(pathOf(name));
  });
  open.add(database);
  return {
    execute: (script) => statement(script, () => database.exec(script)),
    run: (sql, params) => statement(sql, () => ({ changes: database.run(sql, params).changes })),
    all: (sql, params) => statement(sql, () => database.all(sql, params)),
    async close() {
      open.delete(database);
      database.close();
    },
  };
}
