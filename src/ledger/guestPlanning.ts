import { getActiveBudgets } from './activeBudgets';
import { EditRejectedError } from './editRejectedError';
import { guestBudgetSpent } from './guestBudgetSpent';
import { createPlanningPeriodKey, type GuestFinance, type MonthClose } from './guestFinance';
import type { PlanningCloseMutation, PlanningTransferMutation } from './guestMutation';
import { calculateExactSum, isAmount, MAX_MONEY } from './money';
import { getMonthInTimeZone, getStartOfNextMonth, getUtcMonth, isMonth } from './months';
import type { Budget, Transaction, TransactionKind } from './records';
import { getValidTimeZone } from './timeZoneDays';
import { getTransactionsOfUtcMonth } from './transactionsOfMonth';
import { getVndTransactions } from './vndTransactions';

/** Error messages that the user sees. */
export const closedMonthMessage = 'Tháng đã chốt.';
export const closedNextMonthMessage = 'Không thể chuyển dư vì tháng sau đã chốt.';
export const unfinishedMonthMessage = 'Chỉ chốt tháng đã qua.';
export const limitOutOfRangeMessage = 'Hạn mức không đủ hoặc vượt giới hạn.';

export function isClosedMonth(document: GuestFinance, month: string): boolean {
  return Object.hasOwn(document.planningCloses, month);
}

export function getMonthLimit(document: GuestFinance, month: string, budget: Budget): number {
  return document.planningPeriods[createPlanningPeriodKey(month, budget.id)] ?? budget.defaultLimit;
}

const isValidLimit = (value: number) => Number.isSafeInteger(value) && value >= 0 && value <= MAX_MONEY;

/** Moves unspent money from one budget to another. */
export function moveLimitBetweenBudgets(
  document: GuestFinance,
  transfer: PlanningTransferMutation,
): GuestFinance {
  const { month, sourceBudgetId, destinationBudgetId, amount } = transfer;
  if (!isMonth(month)) throw new EditRejectedError('Tháng không hợp lệ.');
  if (isClosedMonth(document, month)) throw new EditRejectedError(closedMonthMessage);
  if (sourceBudgetId === destinationBudgetId || !isAmount(amount)) {
    throw new EditRejectedError('Số tiền điều chuyển không hợp lệ.');
  }
  const budgets = getActiveBudgets(document.budgets);
  const sourceBudget = budgets.find((budget) => budget.id === sourceBudgetId);
  const destinationBudget = budgets.find((budget) => budget.id === destinationBudgetId);
  if (!sourceBudget || !destinationBudget) throw new EditRejectedError('Không tìm thấy ngân sách.');

  const sourceLimit = getMonthLimit(document, month, sourceBudget);
  const destinationLimit = getMonthLimit(document, month, destinationBudget);
  const isTransferAllowed =
    isValidLimit(sourceLimit) &&
    isValidLimit(destinationLimit) &&
    amount <= sourceLimit &&
    amount <= sourceLimit - guestBudgetSpent(document, sourceBudget, month) &&
    isValidLimit(destinationLimit + amount);
  if (!isTransferAllowed) throw new EditRejectedError(limitOutOfRangeMessage);

  return {
    ...document,
    planningPeriods: {
      ...document.planningPeriods,
      [createPlanningPeriodKey(month, sourceBudget.id)]: sourceLimit - amount,
      [createPlanningPeriodKey(month, destinationBudget.id)]: destinationLimit + amount,
    },
  };
}

/** Closes a past month and stores its totals. If `rollover` is true, unspent limits are added to the next month. */
export function closeMonth(
  document: GuestFinance,
  { value }: PlanningCloseMutation,
  now: Date,
): GuestFinance {
  const { month, closedAt, note, rollover } = value;
  if (isClosedMonth(document, month)) throw new EditRejectedError(closedMonthMessage);
  if (!isMonth(month)) throw new EditRejectedError('Tháng không hợp lệ.');
  const isValidCloseRequest =
    typeof note === 'string' &&
    note.length <= 1000 &&
    typeof closedAt === 'string' &&
    !Number.isNaN(Date.parse(closedAt)) &&
    typeof rollover === 'boolean';
  if (!isValidCloseRequest) throw new EditRejectedError('Thông tin chốt tháng không hợp lệ.');
  const nextMonthStart = getStartOfNextMonth(month);
  if (nextMonthStart > now) throw new EditRejectedError(unfinishedMonthMessage);
  const nextMonth = getUtcMonth(nextMonthStart.toISOString());
  if (rollover && isClosedMonth(document, nextMonth)) {
    throw new EditRejectedError(closedNextMonthMessage);
  }

  const closedMonth = {
    ...value,
    ...calculateMonthTotals(getVndTransactions(document.transactions, document.accounts), month),
  };
  return {
    ...document,
    planningPeriods: rollover ? carryOverUnspentLimits(document, month, nextMonth) : document.planningPeriods,
    planningCloses: { ...document.planningCloses, [month]: closedMonth },
  };
}

/** Returns the total income and expenses of a month. Refunds reduce the expenses. */
export function calculateMonthTotals(
  transactions: Transaction[],
  month: string,
): Pick<MonthClose, 'income' | 'expense'> {
  const monthTransactions = getTransactionsOfUtcMonth(transactions, month).filter(
    ({ deletedAt, kind }) => !deletedAt && kind !== 'transfer',
  );
  if (!monthTransactions.every(({ amount }) => isAmount(amount)))
    throw new EditRejectedError('Dữ liệu tiền tháng không hợp lệ.');
  const getSignedAmounts = (kind: TransactionKind, sign = 1) =>
    monthTransactions.filter((transaction) => transaction.kind === kind).map(({ amount }) => sign * amount);

  const income = calculateExactSum(getSignedAmounts('income'));
  const expense = calculateExactSum([...getSignedAmounts('expense'), ...getSignedAmounts('refund', -1)]);
  if (!Number.isSafeInteger(income) || !Number.isSafeInteger(expense)) {
    throw new EditRejectedError('Tổng tiền tháng vượt giới hạn tính toán chính xác.');
  }
  return { income, expense };
}

function carryOverUnspentLimits(
  document: GuestFinance,
  month: string,
  nextMonth: string,
): Record<string, number> {
  const monthLimits = { ...document.planningPeriods };
  const timeZone = getValidTimeZone(document.profile.timezone);
  for (const budget of getActiveBudgets(document.budgets)) {
    const isCreatedAfterMonth = getMonthInTimeZone(budget.createdAt, timeZone) > month;
    // Skips budgets that didn't exist yet in the closed month, unless they have a limit for that month.
    if (
      isCreatedAfterMonth &&
      document.planningPeriods[createPlanningPeriodKey(month, budget.id)] === undefined
    )
      continue;
    const unspentAmount = Math.max(
      0,
      getMonthLimit(document, month, budget) - guestBudgetSpent(document, budget, month),
    );
    const newLimit = getMonthLimit(document, nextMonth, budget) + unspentAmount;
    if (!Number.isSafeInteger(newLimit) || newLimit > MAX_MONEY)
      throw new EditRejectedError('Hạn mức chuyển dư vượt giới hạn.');
    monthLimits[createPlanningPeriodKey(nextMonth, budget.id)] = newLimit;
  }
  return monthLimits;
}
