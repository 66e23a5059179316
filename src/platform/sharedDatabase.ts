import { createLock } from './locks';

export type SqlValue = string | number | null | Uint8Array;

export interface Statements {
  /** Runs one or more SQL statements. */
  execute(script: string): Promise<void>;
  run(sql: string, params?: SqlValue[]): Promise<{ changes: number }>;
  all<Row>(sql: string, params?: SqlValue[]): Promise<Row[]>;
  first<Row>(sql: string, params?: SqlValue[]): Promise<Row | null>;
  /** Returns the column names of a table, or an empty list if the table doesn't exist. */
  columns(table: string): Promise<string[]>;
}

export interface Database extends Statements {
  /** Runs `work` in a database transaction. `work` must use only `tx` to access the database. */
  transaction<T>(work: (tx: Statements) => Promise<T>): Promise<T>;
  close(): Promise<void>;
}

export interface OpenOptions {
  /** If true, the database uses a write-ahead log (WAL). */
  useWriteAheadLog?: boolean;
}

/** A connection to a database file. */
export interface Connection {
  execute(script: string): Promise<void>;
  run(sql: string, params: SqlValue[]): Promise<{ changes: number }>;
  all(sql: string, params: SqlValue[]): Promise<unknown[]>;
  close(): Promise<void>;
}

type Lock = ReturnType<typeof createLock>;

/** Creates a function that opens databases. Each database file is opened only once. */
export function createDatabaseOpener(connect: (name: string) => Promise<Connection>) {
  const openersByName = new Map<string, (options: OpenOptions) => Promise<Database>>();
  return async (name: string, options: OpenOptions = {}): Promise<Database> => {
    const openDatabaseFile = openersByName.get(name) ?? createFileOpener(() => connect(name));
    openersByName.set(name, openDatabaseFile);
    return openDatabaseFile(options);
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
      // Makes SQLite overwrite deleted data, so that nobody can restore it.
      await sharedConnection.all('PRAGMA secure_delete = ON', []);
      if (options.useWriteAheadLog) await sharedConnection.all('PRAGMA journal_mode = WAL', []);
      openCount += 1;

      let closePromise: Promise<void> | null = null;
      const runIfDatabaseOpen: Lock = (task) =>
        closePromise ? Promise.reject(new Error('The database is closed.')) : withLock(task);
      return {
        ...createStatements(sharedConnection, runIfDatabaseOpen),
        transaction: (work) => runIfDatabaseOpen(() => runTransaction(sharedConnection, work)),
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
  const runIfTransactionActive: Lock = (task) =>
    hasEnded ? Promise.reject(new Error('The transaction is over.')) : withLock(task);

  await connection.execute('BEGIN IMMEDIATE');
  try {
    const result = await work(createStatements(connection, runIfTransactionActive));
    hasEnded = true;
    // Saves all changes of the transaction.
    await withLock(() => connection.execute('COMMIT'));
    return result;
  } catch (error) {
    hasEnded = true;
    // Undoes all changes. An error only means that SQLite has already undone them.
    await withLock(() => connection.execute('ROLLBACK')).catch(() => {});
    throw error;
  }
}
