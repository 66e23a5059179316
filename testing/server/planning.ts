import { applyGuestMutation } from '@/src/ledger/applyGuestMutation';
import { emptyGuestFinance, type GuestFinance } from '@/src/ledger/guestFinance';
import type { GuestMutation } from '@/src/ledger/guestMutation';
import { isMonth, utcMonth } from '@/src/ledger/months';
import { amount, flag, id, oneOf, read, text } from './fields';
import { live } from './records';
import { type Call, Refusal, type Routes } from './routing';
import type { Rows, Tables } from './tables';

export function planOf(tables: Tables, userId: string): Rows['plans'] {
  const { planningMethod, planningPeriods, planningCloses } = emptyGuestFinance();
  const none = { id: userId, userId, planningMethod, planningPeriods, planningCloses };
  return tables.get('plans', userId) ?? none;
}

const ownPlan = ({ tables, person }: Call) => planOf(tables, person.id);

/** The server plans by the rules of device-only mode, on the person's records here. */
function documentOf(call: Call): GuestFinance {
  const splits: GuestFinance['splits'] = {};
  for (const split of live(call, 'transaction_splits')) {
    splits[split.transactionId] = [...(splits[split.transactionId] ?? []), split];
  }
  const accounts = live(call, 'wallets');
  const [budgets, transactions] = [live(call, 'budgets'), live(call, 'transactions')];
  return { ...emptyGuestFinance(), ...ownPlan(call), accounts, budgets, transactions, splits };
}

function apply(call: Call, mutation: GuestMutation): object {
  let document: GuestFinance;
  try {
    document = applyGuestMutation(documentOf(call), mutation, new Date(call.now));
  } catch (error) {
    throw new Refusal(422, (error as Error).message);
  }
  const { planningMethod, planningPeriods, planningCloses } = document;
  call.tables.put('plans', { ...ownPlan(call), planningMethod, planningPeriods, planningCloses });
  return {};
}

/** What happened in a closed month stays as it is. */
export function refuseClosedMonth(call: Call, { occurredAt }: { occurredAt: string }): void {
  if (Object.hasOwn(ownPlan(call).planningCloses, utcMonth(occurredAt))) {
    throw new Refusal(409, 'This month is closed');
  }
}

export const planningRoutes: Routes = {
  /** Pockets without a limit of their own in this month are left out. */
  'GET /v1/planning': (call) => {
    const month = call.query.get('month');
    if (!isMonth(month)) throw new Refusal(400, 'Invalid month');
    const { planningMethod, planningPeriods, planningCloses } = ownPlan(call);
    const periods = Object.entries(planningPeriods)
      .filter(([key]) => key.startsWith(`${month}:`))
      .map(([key, limit]) => ({ budgetId: key.slice(8), month, limit, carriedAmount: 0 }));
    return { method: planningMethod, periods, close: planningCloses[month] ?? null };
  },
  'PATCH /v1/planning': (call) => {
    const methods = oneOf('simple', 'envelope', 'zero_based', 'fifty_thirty_twenty', 'event');
    return apply(call, { type: 'planning.method', value: read(call.body, { method: methods }).method });
  },
  'POST /v1/planning/transfer': (call) => {
    const given = read(call.body, { sourceBudgetId: id, destinationBudgetId: id, month: isMonth, amount });
    return apply(call, { type: 'planning.transfer', ...given });
  },
  'POST /v1/planning/close': (call) => {
    const given = read(call.body, { month: isMonth, rollover: flag, note: text(1000) });
    return apply(call, { type: 'planning.close', value: { ...given, closedAt: call.now } });
  },
};
