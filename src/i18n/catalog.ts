/**
 * Maps each namespace to a function that loads its JSON file of texts, and derives the types for
 * namespaces and keys from that same map. `getTexts` runs the loader for a name. `require` keeps
 * the parsed file, so later calls return the same object, and a caller that changed it would
 * change the texts for all others. The `typeof import` casts give TypeScript the real keys of each
 * file, which `TextKey` reduces to the keys without plural endings.
 */
export type Texts = Record<
  string,
  {
    /** The Vietnamese text. If it is missing, the key is the Vietnamese text. */
    vi?: string;
    /**
     * Optional in the type, but catalog.test.ts fails for a text without an English translation.
     */
    en?: string;
  }
>;

/** Loads each text file only when it is needed, so that the app starts faster. */
const namespaces = {
  // Each path is written out in full, because the bundler must be able to read it from the code to
  // include the file. A path built from a variable would not work.
  accountDeletion: () =>
    require('./texts/accountDeletion.json') as typeof import('./texts/accountDeletion.json'),
  admin: () => require('./texts/admin.json') as typeof import('./texts/admin.json'),
  analyticsConsent: () =>
    require('./texts/analyticsConsent.json') as typeof import('./texts/analyticsConsent.json'),
  assessment: () => require('./texts/assessment.json') as typeof import('./texts/assessment.json'),
  auth: () => require('./texts/auth.json') as typeof import('./texts/auth.json'),
  bills: () => require('./texts/bills.json') as typeof import('./texts/bills.json'),
  budgets: () => require('./texts/budgets.json') as typeof import('./texts/budgets.json'),
  calendar: () => require('./texts/calendar.json') as typeof import('./texts/calendar.json'),
  cashflow: () => require('./texts/cashflow.json') as typeof import('./texts/cashflow.json'),
  common: () => require('./texts/common.json') as typeof import('./texts/common.json'),
  conflicts: () => require('./texts/conflicts.json') as typeof import('./texts/conflicts.json'),
  dock: () => require('./texts/dock.json') as typeof import('./texts/dock.json'),
  forecast: () => require('./texts/forecast.json') as typeof import('./texts/forecast.json'),
  forecastObservations: () =>
    require('./texts/forecastObservations.json') as typeof import('./texts/forecastObservations.json'),
  installedVersion: () =>
    require('./texts/installedVersion.json') as typeof import('./texts/installedVersion.json'),
  home: () => require('./texts/home.json') as typeof import('./texts/home.json'),
  learning: () => require('./texts/learning.json') as typeof import('./texts/learning.json'),
  learningAi: () => require('./texts/learningAi.json') as typeof import('./texts/learningAi.json'),
  management: () => require('./texts/management.json') as typeof import('./texts/management.json'),
  notifications: () => require('./texts/notifications.json') as typeof import('./texts/notifications.json'),
  overview: () => require('./texts/overview.json') as typeof import('./texts/overview.json'),
  planning: () => require('./texts/planning.json') as typeof import('./texts/planning.json'),
  profile: () => require('./texts/profile.json') as typeof import('./texts/profile.json'),
  reconciliation: () =>
    require('./texts/reconciliation.json') as typeof import('./texts/reconciliation.json'),
  restore: () => require('./texts/restore.json') as typeof import('./texts/restore.json'),
  rooms: () => require('./texts/rooms.json') as typeof import('./texts/rooms.json'),
  security: () => require('./texts/security.json') as typeof import('./texts/security.json'),
  storage: () => require('./texts/storage.json') as typeof import('./texts/storage.json'),
  subscriptions: () => require('./texts/subscriptions.json') as typeof import('./texts/subscriptions.json'),
  transactions: () => require('./texts/transactions.json') as typeof import('./texts/transactions.json'),
  transactionScreens: () =>
    require('./texts/transactionScreens.json') as typeof import('./texts/transactionScreens.json'),
  translation: () => require('./texts/translation.json') as typeof import('./texts/translation.json'),
  updates: () => require('./texts/updates.json') as typeof import('./texts/updates.json'),
} satisfies Record<string, () => Texts>;

/**
 * The names come from the map itself, so a new entry extends this union. `satisfies` checks the
 * loaders but keeps their exact names; a `Record<string, ...>` annotation would widen this type to
 * `string`.
 */
export type Namespace = keyof typeof namespaces;

/** A text key without its plural ending: "items" stands for "items_one" and "items_other". */
export type TextKey<Name extends Namespace> = WithoutPluralSuffix<
  keyof ReturnType<(typeof namespaces)[Name]>
>;
/**
 * The condition is applied to each member of a union separately: 'items_one' | 'items_other'
 * becomes 'items', and a key such as 'title' stays as it is. A key that ends in "_other" for a
 * different reason loses its ending too.
 */
type WithoutPluralSuffix<Key> = Key extends `${infer Start}_${'one' | 'other'}` ? Start : Key;

/** Returns all texts of a namespace by key. */
export function getTexts(namespace: Namespace): Texts {
  // The exact keys are lost here: the result has type `Texts`, so the compiler accepts any string
  // as a key.
  return namespaces[namespace]();
}
