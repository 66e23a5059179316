import { randomUUID } from 'node:crypto';
import { type Call, Refusal } from './routing';
import type { FinanceTable, Rows } from './tables';

type Kept = 'id' | 'userId' | 'version' | 'createdAt' | 'updatedAt' | 'deletedAt';

/** A person's own records, archived ones too. */
export function own<Table extends FinanceTable>({ tables, person }: Call, table: Table): Rows[Table][] {
  return tables.all(table).filter((row) => row.userId === person.id);
}

export const live = <Table extends FinanceTable>(call: Call, table: Table): Rows[Table][] =>
  own(call, table).filter((row) => !row.deletedAt);

/** `status`: how to refuse when it is not there, archived, or somebody else's. */
export function find<Table extends FinanceTable>(
  { tables, person }: Call,
  table: Table,
  id: string | undefined,
  status = 404,
): Rows[Table] {
  const row = tables.get(table, id ?? '');
  if (row?.userId !== person.id || row.deletedAt) throw new Refusal(status, `Nothing there: ${table}`);
  return row;
}

export function add<Table extends FinanceTable>(
  { tables, person, now }: Call,
  table: Table,
  fields: Omit<Rows[Table], Kept>,
): Rows[Table] {
  const own = { id: randomUUID(), userId: person.id };
  const row = { ...own, ...fields, version: 1, createdAt: now, updatedAt: now, deletedAt: null };
  return tables.put(table, row as unknown as Rows[Table]);
}

/** Refuses a change that was made on an older version of the record. */
export function change<Table extends FinanceTable>(
  { tables, now }: Call,
  table: Table,
  row: Rows[Table],
  expectedVersion: number,
  fields: Partial<Rows[Table]>,
): Rows[Table] {
  if (row.version !== expectedVersion) throw new Refusal(409, 'Changed elsewhere in the meantime');
  return tables.put(table, { ...row, ...fields, version: row.version + 1, updatedAt: now });
}

/** Takes a record out of the lists. The version comes with the address. */
export function archive<Table extends FinanceTable>(call: Call, table: Table): Rows[Table] {
  const expectedVersion = Number(call.query.get('expectedVersion') ?? Number.NaN);
  if (!Number.isInteger(expectedVersion)) throw new Refusal(400, 'Invalid expectedVersion');
  const gone = { deletedAt: call.now, ...(table === 'wallets' && { archived: true }) };
  return change(
    call,
    table,
    find(call, table, call.params.id),
    expectedVersion,
    gone as Partial<Rows[Table]>,
  );
}

/** As clients see it. */
export function shown<Row extends { userId: string }>({ userId: _, ...record }: Row): Omit<Row, 'userId'> {
  return record;
}

/** Where the first answer under an idempotency key is kept. */
export const attemptId = ({ person }: Call, path: string, key: unknown) => {
  if (typeof key !== 'string' || key.length < 8 || key.length > 128) {
    throw new Refusal(400, 'An idempotency key of 8 to 128 characters is needed');
  }
  return `${person.id} ${path} ${key}`;
};

/** Does the work once for each idempotency key, and gives the first answer again after that. */
export function once(call: Call, work: () => object): object {
  const { tables, person } = call;
  const id = attemptId(call, call.path, call.headers['idempotency-key']);
  const first = tables.get('first_answers', id);
  if (first?.answer) return first.answer;
  if (first) throw new Refusal(409, 'This attempt was given up');
  const answer = work();
  tables.put('first_answers', { id, userId: person.id, answer });
  return answer;
}
