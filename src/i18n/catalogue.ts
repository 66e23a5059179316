/**
 * Gives access to the texts of a namespace, which are kept in one JSON file each. `textsOf` runs
 * the loader stored under the name, and `require` reads the file on the first call and returns the
 * same object afterwards. Callers share that object, so they must not change it.
 */
export type Texts = Record<
  string,
  {
    /** Left out where the key itself is the Vietnamese text. */
    vi?: string;
    en?: string;
  }
>;

/** Each namespace is read when its first text is asked for: reading all of them would hold up the start. */
const namespaces = {
  // The loaders have no casts, so TypeScript does not compare the contents of the JSON files with
  // `Texts`. An entry with the wrong shape is noticed only when the app uses it.
  accountDeletion: () => require('./texts/accountDeletion.json'),
  admin: () => require('./texts/admin.json'),
  analyticsConsent: () => require('./texts/analyticsConsent.json'),
  assessment: () => require('./texts/assessment.json'),
  auth: () => require('./texts/auth.json'),
  bills: () => require('./texts/bills.json'),
  budgets: () => require('./texts/budgets.json'),
  calendar: () => require('./texts/calendar.json'),
  cashflow: () => require('./texts/cashflow.json'),
  common: () => require('./texts/common.json'),
  conflicts: () => require('./texts/conflicts.json'),
  dock: () => require('./texts/dock.json'),
  emptyRoom: () => require('./texts/emptyRoom.json'),
  forecast: () => require('./texts/forecast.json'),
  forecastObservations: () => require('./texts/forecastObservations.json'),
  installedVersion: () => require('./texts/installedVersion.json'),
  home: () => require('./texts/home.json'),
  learning: () => require('./texts/learning.json'),
  learningAi: () => require('./texts/learningAi.json'),
  management: () => require('./texts/management.json'),
  notifications: () => require('./texts/notifications.json'),
  overview: () => require('./texts/overview.json'),
  planning: () => require('./texts/planning.json'),
  profile: () => require('./texts/profile.json'),
  reconciliation: () => require('./texts/reconciliation.json'),
  restore: () => require('./texts/restore.json'),
  security: () => require('./texts/security.json'),
  storage: () => require('./texts/storage.json'),
  subscriptions: () => require('./texts/subscriptions.json'),
  transactions: () => require('./texts/transactions.json'),
  transactionScreens: () => require('./texts/transactionScreens.json'),
  translation: () => require('./texts/translation.json'),
  updates: () => require('./texts/updates.json'),
} satisfies Record<string, () => Texts>;

/**
 * Taken from the map, so adding or removing a loader changes this union too, and the compiler then
 * reports calls that use a removed name.
 */
export type Namespace = keyof typeof namespaces;

/** Spelling counts in the keys: "Hủy" and "Huỷ" are two texts. */
export function textsOf(namespace: Namespace): Texts {
  return namespaces[namespace]();
}
