/*
 * All cashflow screens form one bundle that is loaded on demand. With several bundles, their shared code would be
 * loaded at startup.
 */
export { CashflowScreen } from './CashflowScreen';
export { syncCashflowSchedules } from './cashflowSchedules';
export { SavedForecastsScreen } from './SavedForecastsScreen';
export { WeeklyStoryScreen } from './WeeklyStoryScreen';
