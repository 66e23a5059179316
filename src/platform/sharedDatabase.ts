import { createLock } from './locks';

export type SqlValue = string | number | null | Uint8Array;

export interface Statements {
  /** Runs a script of any number of statements. */
  execute(script: string): Promise<void>;
  run(sql: string, params?: SqlValue[]): Promise<{ changes: number }>;
  all<Row>(sql: string, params?: SqlValue[]): Promise<Row[]>;
  first<Row>(sql: string, params?: SqlValue[]): Promise<Row | null>;
  /** The column names of a table; none when there is no such table. */
  columns(table: string): Promise<string[]>;
}

export interface Database extends Statements {
  /**
   * Runs `work` with the file to itself and commits, or rolls back when `work` rejects. Everybody else's
   * statements on the same file wait until then, so inside `work` use `tx` alone: waiting there for any other
   * statement on this file would wait for ever.
   */
  transaction<T>(work: (tx: Statements) => Promise<T>): Promise<T>;
  close(): Promise<void>;
}

export interface OpenOptions {
  /** Asks for a write-ahead log; a platform without one keeps its ordinary journal, which is as safe. */
  wal?: boolean;
}

/** What each platform's SQLite offers: one connection to one file, never asked two things at once. */
export interface Connection {
  execute(script: string): Promise<void>;
  run(sql: string, params: SqlValue[]): Promise<{ changes: number }>;
  all(sql: string, params: SqlValue[]): Promise<unknown[]>;
  close(): Promise<void>;
}

type InTurn = ReturnType<typeof createLock>;

/**
 * Everybody who opens the same file shares one connection with one queue in front of it. So nobody meets a
 * locked file, and no statement falls into somebody else's transaction.
 */
export function databaseOpener(connect: (name: string) => Promise<Connection>) {
  const files = new Map<string, (options: OpenOptions) => Promise<Database>>();
  return async (name: string, options: OpenOptions = {}): Promise<Database> => {
    const open = files.get(name) ?? sharedFile(() => connect(name));
    files.set(name, open);
    return open(options);
  };
}

function sharedFile(connect: () => Promise<Connection>) {
  const inTurn = createLock();
  let connection: Connection | null = null;
  let openers = 0;

  return (options: OpenOptions): Promise<Database> =>
    inTurn(async () => {
      const opened = connection ?? (await connect());
      connection = opened;
      // Otherwise a deleted row can still be read in the file.
      await opened.all('PRAGMA secure_delete = ON', []);
      if (options.wal) await opened.all('PRAGMA journal_mode = WAL', []);
      openers += 1;

      let closing: Promise<void> | null = null;
      const whileOpen: InTurn = (task) =>
        closing ? Promise.reject(new Error('The database is closed.')) : inTurn(task);
      return {
        ...statements(opened, whileOpen),
        transaction: (work) => whileOpen(() => transaction(opened, work)),
        close() {
          closing ??= inTurn(async () => {
            openers -= 1;
            if (openers > 0) return;
            connection = null;
            await opened.close();
          });
          return closing;
        },
      };
    });
}

function statements(connection: Connection, inTurn: InTurn): Statements {
  const all = <Row>(sql: string, params: SqlValue[] = []) =>
    inTurn(() => connection.all(sql, params) as Promise<Row[]>);
  return {
    execute: (script) => inTurn(() => connection.execute(script)),
    run: (sql, params = []) => inTurn(() => connection.run(sql, params)),
    all,
    first: async <Row>(sql: string, params?: SqlValue[]) => (await all<Row>(sql, params))[0] ?? null,
    columns: async (table) => {
      const rows = await all<{ name: string }>('SELECT name FROM pragma_table_info(?)', [table]);
      return rows.map((row) => row.name);
    },
  };
}

async function transaction<T>(connection: Connection, work: (tx: Statements) => Promise<T>): Promise<T> {
  const inTurn = createLock();
  let over = false;
  const whileRunning: InTurn = (task) =>
    over ? Promise.reject(new Error('The transaction is over.')) : inTurn(task);

  await connection.execute('BEGIN IMMEDIATE');
  try {
    const result = await work(statements(connection, whileRunning));
    over = true;
    // `work` may have left statements running that it never waited for: they belong to the transaction too.
    await inTurn(() => connection.execute('COMMIT'));
    return result;
  } catch (error) {
    over = true;
    // SQLite has rolled back by itself after some failures (a full disk, for one) and then refuses to do it again.
    await inTurn(() => connection.execute('ROLLBACK')).catch(() => {});
    throw error;
  }
}
