import { randomUUID } from 'node:crypto';
import { RequestError, type ServerCall } from './routing';
import type { FinanceTable, Rows } from './tables';

type ServerField = 'id' | 'userId' | 'version' | 'createdAt' | 'updatedAt' | 'deletedAt';

/** All records of the user, including archived ones. */
export function getOwnRecords<Table extends FinanceTable>(
  { tables, user }: ServerCall,
  table: Table,
): Rows[Table][] {
  return tables.all(table).filter((row) => row.userId === user.id);
}

export const getUndeletedRecords = <Table extends FinanceTable>(
  call: ServerCall,
  table: Table,
): Rows[Table][] => getOwnRecords(call, table).filter((row) => !row.deletedAt);

/** Throws an error with this status if the record doesn't exist, is archived, or belongs to another user. */
export function findRecord<Table extends FinanceTable>(
  { tables, user }: ServerCall,
  table: Table,
  id: string | undefined,
  status = 404,
): Rows[Table] {
  const row = tables.get(table, id ?? '');
  if (row?.userId !== user.id || row.deletedAt) throw new RequestError(status, `Not found in ${table}`);
  return row;
}

export function addRecord<Table extends FinanceTable>(
  { tables, user, now }: ServerCall,
  table: Table,
  fields: Omit<Rows[Table], ServerField>,
): Rows[Table] {
  const ids = { id: randomUUID(), userId: user.id };
  const row = { ...ids, ...fields, version: 1, createdAt: now, updatedAt: now, deletedAt: null };
  return tables.put(table, row as unknown as Rows[Table]);
}

/** Throws if the record has changed since `expectedVersion`. */
export function updateRecord<Table extends FinanceTable>(
  { tables, now }: ServerCall,
  table: Table,
  row: Rows[Table],
  expectedVersion: number,
  fields: Partial<Rows[Table]>,
): Rows[Table] {
  if (row.version !== expectedVersion) throw new RequestError(409, 'Changed by another request');
  return tables.put(table, { ...row, ...fields, version: row.version + 1, updatedAt: now });
}

/** Marks a record as deleted. The expected version is a query parameter. */
export function archiveRecord<Table extends FinanceTable>(call: ServerCall, table: Table): Rows[Table] {
  const expectedVersion = Number(call.query.get('expectedVersion') ?? Number.NaN);
  if (!Number.isInteger(expectedVersion)) throw new RequestError(400, 'Invalid expectedVersion');
  const archivedFields = { deletedAt: call.now, ...(table === 'wallets' && { archived: true }) };
  return updateRecord(
    call,
    table,
    findRecord(call, table, call.params.id),
    expectedVersion,
    archivedFields as Partial<Rows[Table]>,
  );
}

/** Replies don't include the user id. */
export function withoutUserId<Row extends { userId: string }>({
  userId: _,
  ...record
}: Row): Omit<Row, 'userId'> {
  return record;
}

/** The id under which the first reply to an idempotency key is stored. */
export const getAttemptId = ({ user }: ServerCall, path: string, key: unknown) => {
  if (typeof key !== 'string' || key.length < 8 || key.length > 128) {
    throw new RequestError(400, 'An idempotency key of 8 to 128 characters is needed');
  }
  return `${user.id} ${path} ${key}`;
};

/** Runs the function once for each idempotency key. A repeated request gets the first reply again. */
export function runOnce(call: ServerCall, run: () => object): object {
  const { tables, user } = call;
  const id = getAttemptId(call, call.path, call.headers['idempotency-key']);
  const previous = tables.get('first_answers', id);
  if (previous?.answer) return previous.answer;
  if (previous) throw new RequestError(409, 'This attempt was abandoned');
  const reply = run();
  tables.put('first_answers', { id, userId: user.id, answer: reply });
  return reply;
}
