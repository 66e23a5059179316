/*
 * Serves the monthly plan and the requests that change it. A change is not computed here: the
 * user's records are gathered into one `GuestFinance` document, `applyGuestMutation` applies the
 * change to it, and the planning fields of the result are saved. `rejectClosedMonth` lets other
 * routes refuse writes to a month that the plan lists as closed.
 */
import { applyGuestMutation } from '@/src/ledger/applyGuestMutation';
import { emptyGuestFinance, type GuestFinance } from '@/src/ledger/guestFinance';
import type { GuestMutation } from '@/src/ledger/guestMutation';
import { getUtcMonth, isMonth } from '@/src/ledger/months';
import { isBoolean, isId, isOneOf, isTextUpTo, isValidAmount, readFields } from './fields';
import { getUndeletedRecords } from './records';
import { RequestError, type Routes, type ServerCall } from './routing';
import type { Rows, Tables } from './tables';

export function getPlan(tables: Tables, userId: string): Rows['plans'] {
  const { planningMethod, planningPeriods, planningCloses } = emptyGuestFinance();
  // This default is returned but not stored; a row first appears when a change is applied.
  const emptyPlan = { id: userId, userId, planningMethod, planningPeriods, planningCloses };
  return tables.get('plans', userId) ?? emptyPlan;
}

const getUserPlan = ({ tables, user }: ServerCall) => getPlan(tables, user.id);

/** Converts the user's records to the format of device-only mode. */
function buildFinanceDocument(call: ServerCall): GuestFinance {
  const splits: GuestFinance['splits'] = {};
  for (const split of getUndeletedRecords(call, 'transaction_splits')) {
    // Groups the splits by transaction, starting a new list at the first split of each one.
    splits[split.transactionId] = [...(splits[split.transactionId] ?? []), split];
  }
  const accounts = getUndeletedRecords(call, 'wallets');
  const [budgets, transactions] = [
    getUndeletedRecords(call, 'budgets'),
    getUndeletedRecords(call, 'transactions'),
  ];
  // Later spreads win, so the stored plan replaces the empty planning fields and the user's
  // records replace the empty lists.
  return { ...emptyGuestFinance(), ...getUserPlan(call), accounts, budgets, transactions, splits };
}

function applyMutation(call: ServerCall, mutation: GuestMutation): object {
  let document: GuestFinance;
  try {
    document = applyGuestMutation(buildFinanceDocument(call), mutation, new Date(call.now));
  } catch (error) {
    // Errors thrown while the change is applied become a 422 with their own message. Nothing has
    // been saved at this point, so the old plan stays.
    throw new RequestError(422, (error as Error).message);
  }
  const { planningMethod, planningPeriods, planningCloses } = document;
  // Only the three planning fields are saved. Changes to other parts of the document, such as
  // transactions, would be lost here.
  call.tables.put('plans', { ...getUserPlan(call), planningMethod, planningPeriods, planningCloses });
  return {};
}

/** Throws if the user has already closed the month of this transaction. */
export function rejectClosedMonth(call: ServerCall, { occurredAt }: { occurredAt: string }): void {
  // The month is taken in UTC, so a transaction near midnight can belong to a different month than
  // on the user's local calendar.
  if (Object.hasOwn(getUserPlan(call).planningCloses, getUtcMonth(occurredAt))) {
    throw new RequestError(409, 'This month is closed');
  }
}

export const planningRoutes: Routes = {
  /** Returns only budgets with a limit for this month. */
  'GET /v1/planning': (call) => {
    const month = call.query.get('month');
    if (!isMonth(month)) throw new RequestError(400, 'Invalid month');
    const { planningMethod, planningPeriods, planningCloses } = getUserPlan(call);
    // Keys have the form month, colon, budget id. For "2025-03:food" the prefix "2025-03:" has 8
    // characters, so `slice(8)` leaves "food".
    const periods = Object.entries(planningPeriods)
      .filter(([key]) => key.startsWith(`${month}:`))
      .map(([key, limit]) => ({ budgetId: key.slice(8), month, limit, carriedAmount: 0 }));
    return { method: planningMethod, periods, close: planningCloses[month] ?? null };
  },
  'PATCH /v1/planning': (call) => {
    const isPlanningMethod = isOneOf('simple', 'envelope', 'zero_based', 'fifty_thirty_twenty', 'event');
    return applyMutation(call, {
      type: 'planning.method',
      value: readFields(call.body, { method: isPlanningMethod }).method,
    });
  },
  'POST /v1/planning/transfer': (call) => {
    const input = readFields(call.body, {
      sourceBudgetId: isId,
      destinationBudgetId: isId,
      month: isMonth,
      amount: isValidAmount,
    });
    return applyMutation(call, { type: 'planning.transfer', ...input });
  },
  'POST /v1/planning/close': (call) => {
    const input = readFields(call.body, { month: isMonth, rollover: isBoolean, note: isTextUpTo(1000) });
    // The closing time comes from the server's clock, not from the request body.
    return applyMutation(call, { type: 'planning.close', value: { ...input, closedAt: call.now } });
  },
};
