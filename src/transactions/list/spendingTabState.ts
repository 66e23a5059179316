import { shiftCalendarMonth } from '@/src/design/calendarDays';
import { isMonth } from '@/src/ledger/months';
import { isCurrency } from '@/src/ledger/recordChecks';

/** The filters of the list of transactions. An empty text means no filter. */
export interface SpendingTabState {
  query: string;
  kind: string;
  accountId: string;
  categoryId: string;
  /** Shows only the transactions of this day. The format is "YYYY-MM-DD". */
  day: string;
  currency: string;
  /** The month in the format "YYYY-MM". Empty if all months are shown. */
  month: string;
  isCalendarVisible: boolean;
  /** The day that is selected in the calendar. */
  selectedDay: string | null;
}

export type SpendingTabParams = Partial<
  Pick<SpendingTabState, 'kind' | 'accountId' | 'categoryId' | 'day' | 'currency' | 'month'>
>;

const noFilters = { query: '', kind: '', accountId: '', categoryId: '', day: '', currency: '' };

export function createTabState(params: SpendingTabParams, currentMonth: string): SpendingTabState {
  const { currency = '' } = params;
  return {
    ...noFilters,
    month: params.day ? '' : currentMonth,
    isCalendarVisible: false,
    selectedDay: null,
    ...params,
    // An invalid currency is ignored.
    currency: isCurrency(currency) ? currency : '',
  };
}

export const isFiltered = (tabState: SpendingTabState): boolean =>
  Object.keys(noFilters).some((name) => tabState[name as keyof typeof noFilters] !== '');

/** Switches to the next month if `by` is 1, or to the previous month if `by` is -1. */
export const switchMonth = (
  { month }: SpendingTabState,
  by: number,
  currentMonth: string,
): Partial<SpendingTabState> => ({
  month: shiftCalendarMonth(isMonth(month) ? month : currentMonth, by),
  day: '',
  selectedDay: null,
});

/** Switches between all months and the current month. */
export const toggleAllTime = (
  { month }: SpendingTabState,
  currentMonth: string,
): Partial<SpendingTabState> =>
  month
    ? { month: '', day: '', isCalendarVisible: false, selectedDay: null }
    : { month: currentMonth, day: '', selectedDay: null };

/** Shows or hides the calendar. */
export const setCalendarVisible = (
  { month }: SpendingTabState,
  isCalendarVisible: boolean,
  currentMonth: string,
): Partial<SpendingTabState> => ({
  isCalendarVisible,
  selectedDay: null,
  ...(isCalendarVisible && !month && { month: currentMonth, day: '' }),
});

/** Selects a day in the calendar. */
export const selectDay = (selectedDay: string | null): Partial<SpendingTabState> => ({
  selectedDay,
  ...(selectedDay && { month: selectedDay.slice(0, 7) }),
});

export const filterByMonth = (month: string): Partial<SpendingTabState> => ({ month, day: '' });

export const clearedFilters: Partial<SpendingTabState> = { ...noFilters, selectedDay: null };

export const clearedFiltersForAllTime: Partial<SpendingTabState> = { ...noFilters, month: '' };
