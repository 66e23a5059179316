import { createLock } from './locks';

export type SqlValue = string | number | null | Uint8Array;

export interface Statements {
  /** Runs a script with any number of statements. */
  execute(script: string): Promise<void>;
  run(sql: string, params?: SqlValue[]): Promise<{ changes: number }>;
  all<Row>(sql: string, params?: SqlValue[]): Promise<Row[]>;
  first<Row>(sql: string, params?: SqlValue[]): Promise<Row | null>;
  /** The column names of a table, or an empty list if it doesn't exist. */
  columns(table: string): Promise<string[]>;
}

export interface Database extends Statements {
  /**
   * Runs `work` in a transaction. Commits when it resolves, and rolls back when it rejects. All other statements on the
   * same file wait until the end. So `work` must only use `tx`: if it waits for any other statement on this file, both
   * wait forever.
   */
  transaction<T>(work: (tx: Statements) => Promise<T>): Promise<T>;
  close(): Promise<void>;
}

export interface OpenOptions {
  /** Requests a write-ahead log. Platforms that don't support it keep the default journal, which is just as safe. */
  wal?: boolean;
}

/** A connection to one file, as each platform's SQLite provides it. It gets only one call at a time. */
export interface Connection {
  execute(script: string): Promise<void>;
  run(sql: string, params: SqlValue[]): Promise<{ changes: number }>;
  all(sql: string, params: SqlValue[]): Promise<unknown[]>;
  close(): Promise<void>;
}

type Lock = ReturnType<typeof createLock>;

/**
 * All callers that open the same file share one connection with a lock. So there are no "database is locked" errors,
 * and no statement runs inside another caller's transaction.
 */
export function createDatabaseOpener(connect: (name: string) => Promise<Connection>) {
  const files = new Map<string, (options: OpenOptions) => Promise<Database>>();
  return async (name: string, options: OpenOptions = {}): Promise<Database> => {
    const open = files.get(name) ?? createSharedFile(() => connect(name));
    files.set(name, open);
    return open(options);
  };
}

function createSharedFile(connect: () => Promise<Connection>) {
  const withLock = createLock();
  let connection: Connection | null = null;
  let openCount = 0;

  return (options: OpenOptions): Promise<Database> =>
    withLock(async () => {
      const openConnection = connection ?? (await connect());
      connection = openConnection;
      // Overwrites deleted rows. Otherwise, they could still be read in the file.
      await openConnection.all('PRAGMA secure_delete = ON', []);
      if (options.wal) await openConnection.all('PRAGMA journal_mode = WAL', []);
      openCount += 1;

      let closing: Promise<void> | null = null;
      const withLockIfOpen: Lock = (task) =>
        closing ? Promise.reject(new Error('The database is closed.')) : withLock(task);
      return {
        ...createStatements(openConnection, withLockIfOpen),
        transaction: (work) => withLockIfOpen(() => runTransaction(openConnection, work)),
        close() {
          closing ??= withLock(async () => {
            openCount -= 1;
            if (openCount > 0) return;
            connection = null;
            await openConnection.close();
          });
          return closing;
        },
      };
    });
}

function createStatements(connection: Connection, withLock: Lock): Statements {
  const all = <Row>(sql: string, params: SqlValue[] = []) =>
    withLock(() => connection.all(sql, params) as Promise<Row[]>);
  return {
    execute: (script) => withLock(() => connection.execute(script)),
    run: (sql, params = []) => withLock(() => connection.run(sql, params)),
    all,
    first: async <Row>(sql: string, params?: SqlValue[]) => (await all<Row>(sql, params))[0] ?? null,
    columns: async (table) => {
      const rows = await all<{ name: string }>('SELECT name FROM pragma_table_info(?)', [table]);
      return rows.map((row) => row.name);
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
    // `work` may have started statements without waiting for them. They belong to the transaction, so the commit waits
    // for them.
    await withLock(() => connection.execute('COMMIT'));
    return result;
  } catch (error) {
    hasEnded = true;
    // After some errors, such as a full disk, SQLite has already rolled back, and this statement fails.
    await withLock(() => connection.execute('ROLLBACK')).catch(() => {});
    throw error;
  }
}
