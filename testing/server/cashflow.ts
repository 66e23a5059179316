import { parseScheduleDocument } from '@/src/planning/cashflow/schedules';
import { parseSettlementDocument } from '@/src/planning/cashflow/settlements';
import { anything, integer, read } from './fields';
import { once } from './records';
import { type Call, Refusal, type Routes } from './routing';

/** A person's own copy, which changes only for those who know it as it is. */
function copy<Copy extends { revision: number }>(name: string, parse: (value: unknown) => Copy) {
  const idOf = ({ person }: Call) => `${person.id} ${name}`;
  const get = (call: Call) => parse(call.tables.get('cashflow_copies', idOf(call))?.copy);
  return {
    get,
    change: (call: Call, expectedRevision: number, changed: (before: Copy) => Partial<Copy>) =>
      once(call, () => {
        const before = get(call);
        if (before.revision !== expectedRevision) throw new Refusal(409, 'Changed elsewhere in the meantime');
        let after: Copy;
        try {
          after = parse({ ...before, ...changed(before), revision: expectedRevision + 1 });
        } catch (error) {
          throw new Refusal(422, (error as Error).message);
        }
        const { id: userId } = call.person;
        call.tables.put('cashflow_copies', { id: idOf(call), userId, copy: after });
        return { ...after, appliedRevision: after.revision };
      }),
  };
}

const schedules = copy('schedules', parseScheduleDocument);
const settlements = copy('settlements', parseSettlementDocument);

const expectedRevision = integer(0, Number.MAX_SAFE_INTEGER - 1);

/** How many of the smallest unit make a whole one: the records count whole ones. */
function unitsOf(currency: string): number {
  const format = new Intl.NumberFormat('en', { style: 'currency', currency });
  return 10 ** (format.resolvedOptions().maximumFractionDigits ?? 2);
}

/** Vouches for all that the server holds, the newest first. */
function ledger({ tables, person, now: asOf }: Call) {
  const wallets = tables.all('wallets').filter(({ userId }) => userId === person.id);
  const units = new Map(wallets.map(({ id, currencyCode }) => [id, unitsOf(currencyCode)]));
  const transactions = tables
    .all('transactions')
    .filter(({ userId }) => userId === person.id)
    .sort((one, other) => (one.occurredAt < other.occurredAt ? 1 : -1));
  return {
    asOf,
    wallets: wallets.map(({ id, name, currencyCode, openingBalance, archived, deletedAt, updatedAt }) => ({
      id,
      name,
      currencyCode,
      openingBalance: openingBalance * units.get(id)!,
      archived,
      deletedAt,
      updatedAt,
    })),
    entries: transactions.map((entry) => ({
      id: entry.id,
      accountId: entry.accountId,
      destinationAccountId: entry.destinationAccountId,
      kind: entry.kind,
      amount: entry.amount * units.get(entry.accountId)!,
      occurredAt: entry.occurredAt,
      updatedAt: entry.updatedAt,
      deletedAt: entry.deletedAt,
    })),
    confirmations: transactions
      .filter(({ deletedAt }) => !deletedAt)
      .map(({ id }) => ({ transactionId: id, source: 'cloud-verified', confirmedAt: asOf })),
  };
}

export const cashflowRoutes: Routes = {
  'GET /v1/cashflow-ledger': ledger,
  'GET /v1/cashflow-schedules': schedules.get,
  'PUT /v1/cashflow-schedules/:id': (call) => {
    const given = read(call.body, { expectedRevision, schedule: anything });
    const schedule = given.schedule as { id: string };
    if (schedule?.id !== call.params.id) throw new Refusal(400, 'Invalid schedule');
    return schedules.change(call, given.expectedRevision, (before) => ({
      schedules: [...before.schedules.filter(({ id }) => id !== schedule.id), schedule as never],
    }));
  },
  'DELETE /v1/cashflow-schedules/:id': (call) =>
    schedules.change(call, read(call.body, { expectedRevision }).expectedRevision, (before) => ({
      schedules: before.schedules.filter(({ id }) => id !== call.params.id),
    })),
  'GET /v1/cashflow-settlements': settlements.get,
  'PUT /v1/cashflow-settlements': (call) => {
    const given = read(call.body, { expectedRevision, links: anything });
    return settlements.change(call, given.expectedRevision, () => ({ links: given.links as never }));
  },
};
