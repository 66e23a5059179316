import { randomBytes } from 'node:crypto';
import { Database } from 'node-sqlite3-wasm';
import type { LearningActivityEvent } from '@/src/learning/cloud/pendingLearningActivity';
import type { GuestFinance } from '@/src/ledger/guestFinance';
import type {
  Account,
  Bill,
  Budget,
  Category,
  Profile,
  Subscription,
  Transaction,
  TransactionSplit,
} from '@/src/ledger/records';
import type { CloudLessonCompletion } from '@/src/session/apiReplies';
import type { Keepsake } from './keepsakes';
import type { Receipt } from './receipts';

type Owned<Record> = Record & { userId: string };

type Preference = 'persona' | 'goal' | 'currencyCode' | 'hideBalance' | 'onboardingCompleted';

export interface User {
  id: string;
  email: string | null;
  /** The phone number in international format, such as +84912345678. */
  phone: string | null;
  /** The hash of the password, or null if the user has no password. */
  password: string | null;
  metadata: Record<string, unknown>;
  /** Whether the user works for TanDry. Staff can't use the app. */
  staff: boolean;
  createdAt: string;
}

export interface Rows {
  secrets: { id: string; value: string };
  people: User;
  sessions: Owned<{ id: string; refreshToken: string; previousToken: string | null; signedInAt: number }>;
  /** Verification codes that were sent by email or SMS. */
  codes: { id: string; to: string; code: string; expiresAt: number; triesLeft: number };
  /** Phone numbers that are being verified. */
  phone_flows: { id: string; purpose: 'signup' | 'reset'; expiresAt: number };
  google_replies: Owned<{ id: string; challenge: string | null }>;
  profiles: Owned<Omit<Profile, Preference>>;
  user_preferences: Owned<Pick<Profile, Preference> & { id: string }>;
  wallets: Owned<Account>;
  categories: Owned<Category>;
  transactions: Owned<Transaction>;
  transaction_splits: Owned<TransactionSplit>;
  budgets: Owned<Budget>;
  bills: Owned<Bill>;
  subscriptions: Owned<Subscription>;
  keepsakes: Owned<Keepsake>;
  receipts: Owned<Receipt>;
  /** The budget settings of each user. */
  plans: Owned<Pick<GuestFinance, 'planningMethod' | 'planningPeriods' | 'planningCloses'> & { id: string }>;
  /** The payment schedules and other cash-flow data of each user. */
  cashflow_copies: Owned<{ id: string; copy: object }>;
  learning_consents: Owned<{ id: string; accepted: boolean; generation: number }>;
  /** AI explanations that users have requested. Deleted explanations still count toward the daily limit. */
  learning_jobs: Owned<{ id: string; createdAt: string; gone: boolean }>;
  learning_completions: Owned<{ id: string } & CloudLessonCompletion>;
  learning_activity: Owned<{ id: string; event: LearningActivityEvent }>;
  /** The first reply to each request. A repeated request gets the same reply. */
  first_answers: Owned<{ id: string; answer: object | null }>;
  /** Uploaded files. Their content is stored as base64 text. */
  files: Owned<{ id: string; type: string; content: string }>;
  telemetry: Owned<{ id: string; event: unknown }>;
}

export type TableName = keyof Rows;
export type FinanceTable =
  | 'wallets'
  | 'categories'
  | 'transactions'
  | 'transaction_splits'
  | 'budgets'
  | 'bills'
  | 'subscriptions'
  | 'receipts'
  | 'keepsakes';

type Row = { id: string; userId?: string };

export interface RowChange {
  table: TableName;
  id: string;
  before?: Row;
  after?: Row;
}

/** The database tables of the fake server. Rows are replaced, never changed in place. */
export class Tables {
  private readonly tables = new Map<TableName, Map<string, Row>>();
  private changes: RowChange[] = [];
  private readonly listeners: ((changes: RowChange[]) => void)[] = [];

  get<Name extends TableName>(table: Name, id: string): Rows[Name] | undefined {
    return this.table(table).get(id) as Rows[Name] | undefined;
  }

  all<Name extends TableName>(table: Name): Rows[Name][] {
    return [...this.table(table).values()] as Rows[Name][];
  }

  put<Name extends TableName>(table: Name, row: Rows[Name]): Rows[Name] {
    this.changes.push({ table, id: row.id, before: this.get(table, row.id), after: row });
    this.table(table).set(row.id, row);
    return row;
  }

  remove(table: TableName, id: string): void {
    this.changes.push({ table, id, before: this.get(table, id) });
    this.table(table).delete(id);
  }

  /** Deletes a user and all their data. */
  removeUser(userId: string): void {
    for (const [name, rows] of this.tables) {
      for (const row of [...rows.values()]) if (row.userId === userId) this.remove(name, row.id);
    }
    this.remove('people', userId);
  }

  /** Runs a function. If it throws an error, all its changes are undone. */
  atomically<Result>(work: () => Result): Result {
    this.changes = [];
    try {
      const result = work();
      const changes = this.changes;
      if (changes.length) for (const listener of this.listeners) listener(changes);
      return result;
    } catch (error) {
      for (const { table, id, before } of this.changes.reverse()) {
        if (before) this.table(table).set(id, before);
        else this.table(table).delete(id);
      }
      throw error;
    }
  }

  /** Adds a function that is called after each change to the data. */
  onChange(listener: (changes: RowChange[]) => void): void {
    this.listeners.push(listener);
  }

  /** The key for signing tokens. It is stored, so that tokens stay valid after a restart. */
  get secret(): string {
    const storedSecret = this.get('secrets', 'signing');
    return (storedSecret ?? this.put('secrets', { id: 'signing', value: randomBytes(32).toString('hex') }))
      .value;
  }

  private table(name: TableName): Map<string, Row> {
    let table = this.tables.get(name);
    if (!table) {
      table = new Map();
      this.tables.set(name, table);
    }
    return table;
  }
}

/** Creates the database tables. Without `file`, the data is only kept in memory. */
export function openTables(file?: string): { tables: Tables; close(): void } {
  const tables = new Tables();
  if (!file) return { tables, close() {} };

  const database = new Database(file);
  database.exec('CREATE TABLE IF NOT EXISTS rows (name TEXT, id TEXT, row TEXT, UNIQUE (name, id))');
  tables.atomically(() => {
    for (const { name, row } of database.all('SELECT name, row FROM rows ORDER BY rowid')) {
      tables.put(name as TableName, JSON.parse(String(row)));
    }
  });
  tables.onChange((changes) => {
    database.exec('BEGIN');
    for (const { table, id, after } of changes) {
      if (after) {
        database.run(
          `INSERT INTO rows VALUES (?, ?, ?) ON CONFLICT (name, id) DO UPDATE SET row = excluded.row`,
          [table, id, JSON.stringify(after)],
        );
      } else database.run('DELETE FROM rows WHERE name = ? AND id = ?', [table, id]);
    }
    database.exec('COMMIT');
  });
  return { tables, close: () => database.close() };
}
