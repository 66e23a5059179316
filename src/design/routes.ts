/** A path with the values of its [segments]; what is left over travels as search parameters. */
export interface RouteTarget<Path extends string = string> {
  pathname: Path;
  params: Record<string, string>;
}

const target = <Path extends string>(pathname: Path, params: Record<string, string>): RouteTarget<Path> => ({
  pathname,
  params,
});

const byId =
  <Path extends string>(pathname: Path) =>
  (id: string) =>
    target(pathname, { id });

/** Every place in the app that another screen can send a person to. */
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

  resetPasswordByPhone: target('/(auth)/create-password', { purpose: 'reset' }),

  verifyEmail: (email: string) => target('/(auth)/verify-email', { email }),
  verifyCode: (channel: 'email' | 'phone', destination: string, purpose?: string) =>
    target('/(auth)/verify-code', { channel, destination, ...(purpose ? { purpose } : {}) }),
  captureOnDate: (date: string) => target('/capture', { date }),
  account: byId('/accounts/[id]'),
  bill: byId('/bills/[id]'),
  subscription: byId('/subscriptions/[id]'),
  category: byId('/categories/[id]'),
  transaction: byId('/transactions/[id]'),
  refund: byId('/transactions/[id]/refund'),
  splits: byId('/transactions/[id]/splits'),
  receipt: byId('/receipts/[id]'),
  receiptEdit: (id: string) => target('/receipts/[id]', { id, edit: '1' }),
} as const;
