/*
 * All that plans the cash flow, in one piece that comes when it is wanted. Taken apart, whatever its pieces share would
 * move into a script of every start.
 */
export { CashflowScreen } from './CashflowScreen';
export { syncCashflowSchedules } from './cashflowSchedules';
export { SavedForecastsScreen } from './SavedForecastsScreen';
export { WeeklyStoryScreen } from './WeeklyStoryScreen';
