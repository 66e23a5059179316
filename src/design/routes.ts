/** The path of a screen, and its parameters. */
export interface RouteTarget<Path extends string = string> {
  /**
   * For screens with an id this is the pattern, such as `/bills/[id]`; the actual id travels in
   * `params`.
   */
  pathname: Path;
  /**
   * Values are strings only, so flags and dates have to be passed as text.
   */
  params: Record<string, string>;
}

/**
 * The type parameter keeps the exact path in the result type. With a plain `string`, a router that
 * checks paths could no longer tell the routes apart.
 */
const createRouteTarget = <Path extends string>(
  pathname: Path,
  params: Record<string, string>,
): RouteTarget<Path> => ({
  pathname,
  params,
});

/**
 * Works in two steps: the path is fixed when `routes` is built, and the id is given when a screen
 * is opened. `routes.bill('b1')` returns the path `/bills/[id]` with the params `{ id: 'b1' }`.
 */
const createRouteById =
  <Path extends string>(pathname: Path) =>
  (id: string) =>
    createRouteTarget(pathname, { id });

/** The addresses of all screens that can be opened from other screens. */
export const routes = {
  home: '/',
  receiptCalendar: '/receipt-calendar',
  login: '/(auth)/login',
  register: '/(auth)/register',
  createPassword: '/(auth)/create-password',
  forgotPassword: '/(auth)/forgot-password',
  authCallback: '/auth/callback',
  resetPassword: '/auth/reset-password',
  onboarding: '/onboarding',
  profile: '/profile',
  appearance: '/appearance',
  admin: '/admin',
  insights: '/insights',
  forecast: '/forecast',
  keepsakes: '/keepsakes',
  learning: '/learning-preview',
  notifications: '/notifications',
  reviewInbox: '/review-inbox',
  restore: '/restore',
  deleteAccount: '/delete-account',
  syncConflicts: '/sync-conflicts',
  capture: '/capture',
  newAccount: '/accounts/new',
  accounts: '/accounts',
  budgets: '/budgets',
  planning: '/planning',
  reconcile: '/reconcile',
  bills: '/bills',
  newBill: '/bills/new',
  subscriptions: '/subscriptions',
  newSubscription: '/subscriptions/new',
  transactions: '/transactions',
  bulkTransactions: '/transactions/bulk',
  newTransaction: '/transactions/new',
  newTransfer: '/transactions/transfer',
  categories: '/categories',
  newCategory: '/categories/new',

  resetPasswordByPhone: createRouteTarget('/(auth)/create-password', { purpose: 'reset' }),

  verifyEmail: (email: string) => createRouteTarget('/(auth)/verify-email', { email }),
  // Without a purpose, or with an empty one, the key is left out completely instead of being set
  // to undefined, so `params` holds only strings.
  verifyCode: (channel: 'email' | 'phone', destination: string, purpose?: string) =>
    createRouteTarget('/(auth)/verify-code', { channel, destination, ...(purpose ? { purpose } : {}) }),
  captureOnDate: (date: string) => createRouteTarget('/capture', { date }),
  account: createRouteById('/accounts/[id]'),
  bill: createRouteById('/bills/[id]'),
  subscription: createRouteById('/subscriptions/[id]'),
  category: createRouteById('/categories/[id]'),
  transaction: createRouteById('/transactions/[id]'),
  refund: createRouteById('/transactions/[id]/refund'),
  splits: createRouteById('/transactions/[id]/splits'),
  receipt: createRouteById('/receipts/[id]'),
  // Opens the same screen as `receipt`. The extra `edit` parameter is the only difference between
  // the two, and it is the text "1" because params can't hold a boolean.
  receiptEdit: (id: string) => createRouteTarget('/receipts/[id]', { id, edit: '1' }),
} as const;
