import { randomUUID } from 'node:crypto';
import { RequestError, type ServerCall } from './routing';
import type { FinanceTable, Rows } from './tables';

type ServerField = 'id' | 'userId' | 'version' | 'createdAt' | 'updatedAt' | 'deletedAt';

/** Returns all records of the user, including archived ones. */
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

/** Returns a record of the user. Throws if it is missing or archived. */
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

/** Updates a record. Throws if its version isn't `expectedVersion`. */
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

/** Archives a record. Throws if the request contains an old version number. */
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

/** Returns the record without its user id. */
export function withoutUserId<Row extends { userId: string }>({
  userId: _,
  ...record
}: Row): Omit<Row, 'userId'> {
  return record;
}

/** Returns the id of the stored reply to a request. */
export const getAttemptId = ({ user }: ServerCall, path: string, key: unknown) => {
  if (typeof key !== 'string' || key.length < 8 || key.length > 128) {
    throw new RequestError(400, 'An idempotency key of 8 to 128 characters is needed');
  }
  return `${user.id} ${path} ${key}`;
};

/** Prevents a repeated request from saving something twice. It gets the first reply again. */
export function runOnce(call: ServerCall, run: () => object): object {
  const { tables, user } = call;
  const id = getAttemptId(call, call.path, call.headers['idempotency-key']);
  const earlierAttempt = tables.get('first_answers', id);
  if (earlierAttempt?.answer) return earlierAttempt.answer;
  if (earlierAttempt) throw new RequestError(409, 'This attempt was abandoned');
  const reply = run();
  tables.put('first_answers', { id, userId: user.id, answer: reply });
  return reply;
}
