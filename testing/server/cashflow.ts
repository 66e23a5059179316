import { parseScheduleDocument } from '@/src/planning/cashflow/schedules';
import { parseSettlementDocument } from '@/src/planning/cashflow/settlements';
import { anyValue, integer, readFields } from './fields';
import { runOnce } from './records';
import { RequestError, type Routes, type ServerCall } from './routing';

/** A document of the user. It can only be changed by a request that names its current revision. */
function createRevisedDocument<Document extends { revision: number }>(
  name: string,
  parse: (value: unknown) => Document,
) {
  const getId = ({ user }: ServerCall) => `${user.id} ${name}`;
  const get = (call: ServerCall) => parse(call.tables.get('cashflow_copies', getId(call))?.copy);
  return {
    get,
    change: (
      call: ServerCall,
      expectedRevision: number,
      getChanges: (before: Document) => Partial<Document>,
    ) =>
      runOnce(call, () => {
        const before = get(call);
        if (before.revision !== expectedRevision) throw new RequestError(409, 'Changed by another request');
        let after: Document;
        try {
          after = parse({ ...before, ...getChanges(before), revision: expectedRevision + 1 });
        } catch (error) {
          throw new RequestError(422, (error as Error).message);
        }
        const { id: userId } = call.user;
        call.tables.put('cashflow_copies', { id: getId(call), userId, copy: after });
        return { ...after, appliedRevision: after.revision };
      }),
  };
}

const schedules = createRevisedDocument('schedules', parseScheduleDocument);
const settlements = createRevisedDocument('settlements', parseSettlementDocument);

const expectedRevision = integer(0, Number.MAX_SAFE_INTEGER - 1);

/**
 * The number of smallest units in a whole one, for example 100 cents in a dollar. Amounts in records are in whole
 * units, and those in the ledger in smallest units.
 */
function getUnitsPerWhole(currency: string): number {
  const format = new Intl.NumberFormat('en', { style: 'currency', currency });
  return 10 ** (format.resolvedOptions().maximumFractionDigits ?? 2);
}

/** All wallets and transactions of the user, the newest transaction first, each confirmed by the server. */
function getLedger({ tables, user, now: asOf }: ServerCall) {
  const wallets = tables.all('wallets').filter(({ userId }) => userId === user.id);
  const unitsByWallet = new Map(wallets.map(({ id, currencyCode }) => [id, getUnitsPerWhole(currencyCode)]));
  const transactions = tables
    .all('transactions')
    .filter(({ userId }) => userId === user.id)
    .sort((a, b) => (a.occurredAt < b.occurredAt ? 1 : -1));
  return {
    asOf,
    wallets: wallets.map(({ id, name, currencyCode, openingBalance, archived, deletedAt, updatedAt }) => ({
      id,
      name,
      currencyCode,
      openingBalance: openingBalance * unitsByWallet.get(id)!,
      archived,
      deletedAt,
      updatedAt,
    })),
    entries: transactions.map((transaction) => ({
      id: transaction.id,
      accountId: transaction.accountId,
      destinationAccountId: transaction.destinationAccountId,
      kind: transaction.kind,
      amount: transaction.amount * unitsByWallet.get(transaction.accountId)!,
      occurredAt: transaction.occurredAt,
      updatedAt: transaction.updatedAt,
      deletedAt: transaction.deletedAt,
    })),
    confirmations: transactions
      .filter(({ deletedAt }) => !deletedAt)
      .map(({ id }) => ({ transactionId: id, source: 'cloud-verified', confirmedAt: asOf })),
  };
}

export const cashflowRoutes: Routes = {
  'GET /v1/cashflow-ledger': getLedger,
  'GET /v1/cashflow-schedules': schedules.get,
  'PUT /v1/cashflow-schedules/:id': (call) => {
    const input = readFields(call.body, { expectedRevision, schedule: anyValue });
    const schedule = input.schedule as { id: string };
    if (schedule?.id !== call.params.id) throw new RequestError(400, 'Invalid schedule');
    return schedules.change(call, input.expectedRevision, (before) => ({
      schedules: [...before.schedules.filter(({ id }) => id !== schedule.id), schedule as never],
    }));
  },
  'DELETE /v1/cashflow-schedules/:id': (call) =>
    schedules.change(call, readFields(call.body, { expectedRevision }).expectedRevision, (before) => ({
      schedules: before.schedules.filter(({ id }) => id !== call.params.id),
    })),
  'GET /v1/cashflow-settlements': settlements.get,
  'PUT /v1/cashflow-settlements': (call) => {
    const input = readFields(call.body, { expectedRevision, links: anyValue });
    return settlements.change(call, input.expectedRevision, () => ({ links: input.links as never }));
  },
};
