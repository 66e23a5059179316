import { shiftCalendarMonth } from '@/src/design/calendarDays';
import { isMonth } from '@/src/ledger/months';
import { isCurrency } from '@/src/ledger/recordChecks';

/** What the spending tab shows. Empty texts set no condition. */
export interface ListView {
  query: string;
  kind: string;
  accountId: string;
  categoryId: string;
  /** Limits everything to a day, as home asks for it. */
  day: string;
  currency: string;
  /** "YYYY-MM", or what somebody has typed so far; empty for all time. */
  month: string;
  calendar: boolean;
  /** The day that is pressed in the calendar: it narrows the list alone. */
  selectedDay: string | null;
}

export type ListParams = Partial<
  Pick<ListView, 'kind' | 'accountId' | 'categoryId' | 'day' | 'currency' | 'month'>
>;

const unfiltered = { query: '', kind: '', accountId: '', categoryId: '', day: '', currency: '' };

export function openedWith(params: ListParams, currentMonth: string): ListView {
  const { currency = '' } = params;
  return {
    ...unfiltered,
    month: params.day ? '' : currentMonth,
    calendar: false,
    selectedDay: null,
    ...params,
    // Links may say anything.
    currency: isCurrency(currency) ? currency : '',
  };
}

export const isFiltered = (view: ListView): boolean =>
  Object.keys(unfiltered).some((name) => view[name as keyof typeof unfiltered] !== '');

/** Each of these is something that a person does, and gives what changes by it. */

export const moveMonth = ({ month }: ListView, by: number, currentMonth: string): Partial<ListView> => ({
  month: shiftCalendarMonth(isMonth(month) ? month : currentMonth, by),
  day: '',
  selectedDay: null,
});

/** Between all time and this month. */
export const pressMonth = ({ month }: ListView, currentMonth: string): Partial<ListView> =>
  month
    ? { month: '', day: '', calendar: false, selectedDay: null }
    : { month: currentMonth, day: '', selectedDay: null };

/** A calendar needs a month. */
export const switchView = (
  { month }: ListView,
  calendar: boolean,
  currentMonth: string,
): Partial<ListView> => ({
  calendar,
  selectedDay: null,
  ...(calendar && !month && { month: currentMonth, day: '' }),
});

/** The calendar shows days around its month too: one of them is seen in its own month. */
export const pressDay = (selectedDay: string | null): Partial<ListView> => ({
  selectedDay,
  ...(selectedDay && { month: selectedDay.slice(0, 7) }),
});

export const typeMonth = (month: string): Partial<ListView> => ({ month, day: '' });

/** The month stays. */
export const filtersCleared: Partial<ListView> = { ...unfiltered, selectedDay: null };

export const panelReset: Partial<ListView> = { ...unfiltered, month: '' };
