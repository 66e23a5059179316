/* The app loads these screens together when the user opens one of them. */
export { CashflowScreen } from './CashflowScreen';
export { syncCashflowSchedules } from './cashflowSchedules';
export { SavedForecastsScreen } from './SavedForecastsScreen';
export { WeeklyStoryScreen } from './WeeklyStoryScreen';
