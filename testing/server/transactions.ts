import type { Transaction } from '@/src/ledger/records';
import { getRefundableAmount, getRefundedAmount } from '@/src/ledger/refunds';
import { amount, filled, id, instant, list, nullable, oneOf, read, text, version } from './fields';
import { refuseClosedMonth } from './planning';
import { add, archive, attemptId, change, find, live, once, shown } from './records';
import { type Call, Refusal, type Route, type Routes } from './routing';
import type { Rows } from './tables';

type Row = Rows['transactions'];

const LONGEST_PAGE = 100;
const reply = (row: Row) => ({ transaction: shown(row) });

const withoutLinks = { categoryId: null, destinationAccountId: null, refundOfTransactionId: null, note: '' };

/** Newest first; the order stays the same for transactions of one moment. */
const byTime = (one: Row, other: Row) =>
  one.occurredAt === other.occurredAt
    ? one.id < other.id
      ? 1
      : -1
    : one.occurredAt < other.occurredAt
      ? 1
      : -1;

const filters: Record<string, (row: Transaction, value: string) => boolean> = {
  from: ({ occurredAt }, from) => occurredAt >= from,
  to: ({ occurredAt }, to) => occurredAt <= to,
  kind: ({ kind }, wanted) => kind === wanted,
  wallet: ({ accountId, destinationAccountId }, wallet) => [accountId, destinationAccountId].includes(wallet),
  category: ({ categoryId }, category) => categoryId === category,
  ids: ({ id }, ids) => ids.split(',').includes(id),
};

const listTransactions: Route = (call) => {
  const { query } = call;
  const wanted = Object.entries(filters).filter(([name]) => query.has(name));
  const rows = live(call, 'transactions')
    .filter((row) => wanted.every(([name, fits]) => fits(row, query.get(name)!)))
    .sort(byTime);
  const offset = Number(query.get('offset') ?? 0);
  const limit = Math.min(LONGEST_PAGE, Number(query.get('limit') ?? LONGEST_PAGE));
  return {
    transactions: rows.slice(offset, offset + limit).map(shown),
    ...(query.get('count') === 'exact' && { count: rows.length }),
  };
};

/** The wallet and the category of a write must be the person's own. Those it had before may be archived by now. */
function checkLinks(call: Call, { accountId, categoryId }: Partial<Row>, before?: Row) {
  if (accountId && accountId !== before?.accountId) find(call, 'wallets', accountId, 422);
  if (categoryId && categoryId !== before?.categoryId) find(call, 'categories', categoryId, 422);
}

function addEntry(call: Call, fields: Parameters<typeof add<'transactions'>>[2]): Row {
  refuseClosedMonth(call, fields);
  return add(call, 'transactions', fields);
}

function changeEntry(call: Call, row: Row, expectedVersion: number, fields: Partial<Row>): Row {
  refuseClosedMonth(call, row);
  refuseClosedMonth(call, { ...row, ...fields });
  return change(call, 'transactions', row, expectedVersion, fields);
}

const createTransaction: Route = (call) => {
  const given = read(
    call.body,
    { title: filled(), amount, kind: oneOf('expense', 'income'), accountId: id, occurredAt: instant },
    { categoryId: nullable(id), note: text(2000) },
  );
  checkLinks(call, given);
  return reply(addEntry(call, { ...withoutLinks, ...given }));
};

const transfer: Route = (call) => {
  const { sourceAccountId, destinationAccountId, ...given } = read(
    call.body,
    { title: filled(), amount, sourceAccountId: id, destinationAccountId: id, occurredAt: instant },
    { note: text(2000) },
  );
  const source = find(call, 'wallets', sourceAccountId, 422);
  const destination = find(call, 'wallets', destinationAccountId, 422);
  if (source === destination || source.currencyCode !== destination.currencyCode) {
    throw new Refusal(422, 'A transfer needs two wallets of one currency');
  }
  const ends = { accountId: source.id, destinationAccountId: destination.id };
  return reply(addEntry(call, { ...withoutLinks, ...given, ...ends, kind: 'transfer' }));
};

const refund: Route = (call) => {
  const given = read(call.body, { amount, note: text(2000), occurredAt: instant });
  const expense = find(call, 'transactions', call.params.id);
  if (expense.kind !== 'expense' || given.amount > getRefundableAmount(expense, live(call, 'transactions'))) {
    throw new Refusal(422, 'Only what is left of an expense can be refunded');
  }
  const { accountId, categoryId } = expense;
  const title = [...`Hoàn tiền: ${expense.title}`].slice(0, 160).join('');
  const links = { accountId, categoryId, refundOfTransactionId: expense.id };
  return reply(addEntry(call, { ...withoutLinks, ...given, ...links, title, kind: 'refund' }));
};

const updateTransaction: Route = (call) => {
  const row = find(call, 'transactions', call.params.id);
  const { expectedVersion, ...given } = read(
    call.body,
    { expectedVersion: version },
    {
      title: filled(),
      amount,
      accountId: id,
      categoryId: nullable(id),
      occurredAt: instant,
      note: text(2000),
    },
  );
  checkLinks(call, given, row);
  const changed = changeEntry(call, row, expectedVersion, given);
  checkTotal(splitsOf(call, [row.id]), changed.amount);
  if (getRefundedAmount(row.id, live(call, 'transactions')) > changed.amount) {
    throw new Refusal(422, 'More than this was refunded already');
  }
  return reply(changed);
};

const splitsOf = (call: Call, ids: string[]) =>
  live(call, 'transaction_splits').filter(({ transactionId }) => ids.includes(transactionId));

function checkTotal(splits: { amount: number }[], whole: number) {
  const total = splits.reduce((sum, split) => sum + split.amount, 0);
  if (splits.length && total !== whole) throw new Refusal(422, 'The splits must total the amount');
}

const isShare = (value: unknown): value is { amount: number; categoryId: string } =>
  Boolean(read(value, { amount, categoryId: id }));

const setSplits: Route = (call) => {
  const row = find(call, 'transactions', call.params.id);
  const { expectedVersion, splits } = read(call.body, {
    expectedVersion: version,
    splits: list(isShare, 100),
  });
  checkTotal(splits, row.amount);
  for (const { categoryId } of splits) find(call, 'categories', categoryId, 422);

  const transaction = changeEntry(call, row, expectedVersion, {});
  for (const old of splitsOf(call, [row.id])) {
    change(call, 'transaction_splits', old, old.version, { deletedAt: call.now });
  }
  const added = splits.map((split) => add(call, 'transaction_splits', { ...split, transactionId: row.id }));
  return { ...reply(transaction), splits: added.map(shown) };
};

/** Tells what became of a create whose answer was lost. If nothing did, nothing ever will. */
const resolveAttempt: Route = (call) => {
  const { tables, person } = call;
  const key = (call.body as { idempotencyKey?: unknown }).idempotencyKey;
  const attempt = attemptId(call, '/v1/transactions', key);
  const answer = tables.get('first_answers', attempt)?.answer;
  if (answer) return { status: 'completed', ...answer };
  tables.put('first_answers', { id: attempt, userId: person.id, answer: null });
  return { status: 'abandoned' };
};

export const transactionRoutes: Routes = {
  'GET /v1/transactions': listTransactions,
  'POST /v1/transactions': (call) => once(call, () => createTransaction(call)),
  'POST /v1/transfers': (call) => once(call, () => transfer(call)),
  'POST /v1/transactions/:id/refunds': (call) => once(call, () => refund(call)),
  'PATCH /v1/transactions/:id': updateTransaction,
  'DELETE /v1/transactions/:id': (call) => {
    refuseClosedMonth(call, find(call, 'transactions', call.params.id));
    return reply(archive(call, 'transactions'));
  },
  'GET /v1/transactions/:id/splits': (call) => {
    const { id } = find(call, 'transactions', call.params.id);
    return { splits: splitsOf(call, [id]).map(shown) };
  },
  'PUT /v1/transactions/:id/splits': setSplits,
  'GET /v1/transaction-splits': (call) => {
    const ids = call.query.get('ids')?.split(',') ?? [];
    if (ids.length < 1 || ids.length > 25) throw new Refusal(400, 'Ask for 1 to 25 transactions');
    return { splits: splitsOf(call, ids).map(shown) };
  },
  'POST /v1/transaction-attempts/resolve': resolveAttempt,
};
