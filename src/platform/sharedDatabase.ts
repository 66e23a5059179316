import { createLock } from './locks';

export type SqlValue = string | number | null | Uint8Array;

export interface Statements {
  /** Runs an SQL script with any number of statements. */
  execute(script: string): Promise<void>;
  run(sql: string, params?: SqlValue[]): Promise<{ changes: number }>;
  all<Row>(sql: string, params?: SqlValue[]): Promise<Row[]>;
  first<Row>(sql: string, params?: SqlValue[]): Promise<Row | null>;
  /** Returns the column names of a table, or an empty list if the table doesn't exist. */
  columns(table: string): Promise<string[]>;
}

export interface Database extends Statements {
  /**
   * Runs `work` in a transaction, which is rolled back if `work` rejects. `work` must use only `tx`, because all other
   * statements on the same file wait until the transaction ends.
   */
  transaction<T>(work: (tx: Statements) => Promise<T>): Promise<T>;
  close(): Promise<void>;
}

export interface OpenOptions {
  /** Uses a write-ahead log, if the platform supports it. */
  useWriteAheadLog?: boolean;
}

/** A connection to a database file. Each platform implements it with its own SQLite library. */
export interface Connection {
  execute(script: string): Promise<void>;
  run(sql: string, params: SqlValue[]): Promise<{ changes: number }>;
  all(sql: string, params: SqlValue[]): Promise<unknown[]>;
  close(): Promise<void>;
}

type Lock = ReturnType<typeof createLock>;

/**
 * Creates the function openDatabase(). All callers that open the same file share one connection, so they can't lock
 * each other out.
 */
export function createDatabaseOpener(connect: (name: string) => Promise<Connection>) {
  const openersByName = new Map<string, (options: OpenOptions) => Promise<Database>>();
  return async (name: string, options: OpenOptions = {}): Promise<Database> => {
    const open = openersByName.get(name) ?? createFileOpener(() => connect(name));
    openersByName.set(name, open);
    return open(options);
  };
}

function createFileOpener(connect: () => Promise<Connection>) {
  const withLock = createLock();
  let connection: Connection | null = null;
  let openCount = 0;

  return (options: OpenOptions): Promise<Database> =>
    withLock(async () => {
      const sharedConnection = connection ?? (await connect());
      connection = sharedConnection;
      // Overwrites deleted rows. Otherwise, they could still be read in the file.
      await sharedConnection.all('PRAGMA secure_delete = ON', []);
      if (options.useWriteAheadLog) await sharedConnection.all('PRAGMA journal_mode = WAL', []);
      openCount += 1;

      let closePromise: Promise<void> | null = null;
      const withLockIfOpen: Lock = (task) =>
        closePromise ? Promise.reject(new Error('The database is closed.')) : withLock(task);
      return {
        ...createStatements(sharedConnection, withLockIfOpen),
        transaction: (work) => withLockIfOpen(() => runTransaction(sharedConnection, work)),
        close() {
          closePromise ??= withLock(async () => {
            openCount -= 1;
            if (openCount > 0) return;
            connection = null;
            await sharedConnection.close();
          });
          return closePromise;
        },
      };
    });
}

function createStatements(connection: Connection, withLock: Lock): Statements {
  const queryAllRows = <Row>(sql: string, params: SqlValue[] = []) =>
    withLock(() => connection.all(sql, params) as Promise<Row[]>);
  return {
    execute: (script) => withLock(() => connection.execute(script)),
    run: (sql, params = []) => withLock(() => connection.run(sql, params)),
    all: queryAllRows,
    first: async <Row>(sql: string, params?: SqlValue[]) => (await queryAllRows<Row>(sql, params))[0] ?? null,
    columns: async (table) => {
      const columnRows = await queryAllRows<{ name: string }>('SELECT name FROM pragma_table_info(?)', [
        table,
      ]);
      return columnRows.map((row) => row.name);
    },
  };
}

async function runTransaction<T>(connection: Connection, work: (tx: Statements) => Promise<T>): Promise<T> {
  const withLock = createLock();
  let hasEnded = false;
  const withLockIfActive: Lock = (task) =>
    hasEnded ? Promise.reject(new Error('The transaction is over.')) : withLock(task);

  await connection.execute('BEGIN IMMEDIATE');
  try {
    const result = await work(createStatements(connection, withLockIfActive));
    hasEnded = true;
    // Waits until all statements of the transaction have ended, and then commits.
    await withLock(() => connection.execute('COMMIT'));
    return result;
  } catch (error) {
    hasEnded = true;
    // Ignores the error if SQLite has already rolled back, for example after a disk-full error.
    await withLock(() => connection.execute('ROLLBACK')).catch(() => {});
    throw error;
  }
}
