/* All cashflow screens are loaded on demand as one bundle. Separate bundles would load their shared code at startup. */
export { CashflowScreen } from './CashflowScreen';
export { syncCashflowSchedules } from './cashflowSchedules';
export { SavedForecastsScreen } from './SavedForecastsScreen';
export { WeeklyStoryScreen } from './WeeklyStoryScreen';
