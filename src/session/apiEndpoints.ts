import type { FinanceExport, FinanceImportSummary } from '@/src/ledger/financeExport';
import type {
  Account,
  Bill,
  Budget,
  Category,
  Profile,
  Subscription,
  Transaction,
  TransactionSplit,
} from '@/src/ledger/records';
import type {
  AiReceiptResult,
  CloudKeepsake,
  CloudLearningActivity,
  CloudLessonCompletion,
  CloudReceipt,
  PlanningMonth,
} from './apiReplies';
import type { SessionTokens } from './useAuth';

type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';

/** One request to the REST API, as a row of the catalogue describes it. */
export interface ApiCall<Reply = unknown> {
  method: Method;
  path: string;
  /** Goes along as the bearer; a blank one is refused. */
  token?: string;
  headers?: Record<string, string>;
  body?: object;
  signal?: AbortSignal;
  timeoutMs?: number;
  /** Why these arguments cannot be sent. */
  refusal?: string | false;
  /** Never set: it only tells TypeScript the type of the reply. */
  reply?: Reply;
}

export interface ListTransactionsOptions {
  limit?: number;
  offset?: number;
  from?: string;
  to?: string;
  kind?: string;
  wallet?: string;
  category?: string;
  ids?: string[];
  /** Ask for the exact number of matches too. */
  count?: boolean;
  signal?: AbortSignal;
}

interface PageOptions {
  page?: number;
  historyPage?: number;
  pageSize?: number;
}

const json = { 'content-type': 'application/json' };

const at = (path: string, id: string) => `${path}/${encodeURIComponent(id)}`;

/** Leaves out what is absent or empty; the number 0 is neither. */
function withQuery(path: string, values: Record<string, string | number | boolean | undefined>) {
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries(values)) {
    if (value || value === 0) query.append(name, String(value));
  }
  const text = query.toString();
  return text ? `${path}?${text}` : path;
}

const get = <Reply>(path: string, token: string, signal?: AbortSignal): ApiCall<Reply> => ({
  method: 'GET',
  path,
  token,
  signal,
});

const send = <Reply>(
  method: Method,
  path: string,
  token: string,
  body: object,
  signal?: AbortSignal,
): ApiCall<Reply> => ({
  method,
  path,
  token,
  headers: json,
  body,
  signal,
});

/** From somebody who is not signed in yet. */
const knock = <Reply>(path: string, body: object): ApiCall<Reply> => ({
  method: 'POST',
  path,
  headers: { 'Content-Type': 'application/json', Accept: 'application/json' },
  body,
});

const withKey = <Reply>(key: string, call: ApiCall<Reply>): ApiCall<Reply> => ({
  ...call,
  headers: { ...call.headers, 'idempotency-key': key },
});

const withRequiredKey = <Reply>(key: string, call: ApiCall<Reply>): ApiCall<Reply> => ({
  ...withKey(key, call),
  refusal: !key.trim() && 'Missing idempotency key',
});

// Methods that many rows have in common.
const reads =
  <Reply>(path: string) =>
  (token: string, signal?: AbortSignal) =>
    get<Reply>(path, token, signal);

const sends =
  <Reply>(method: Method, path: string) =>
  (token: string, body: object, signal?: AbortSignal) =>
    send<Reply>(method, path, token, body, signal);

/** A whole account goes along, and the line may be slow. */
const sendsAll =
  <Reply>(method: Method, path: string) =>
  (token: string, body: object, signal?: AbortSignal) => ({
    ...send<Reply>(method, path, token, body, signal),
    timeoutMs: 35_000,
  });

const creates =
  <Reply>(path: string) =>
  (token: string, body: object, key: string, signal?: AbortSignal) =>
    withRequiredKey(key, send<Reply>('POST', path, token, body, signal));

const updates =
  <Reply>(path: string) =>
  (token: string, id: string, body: object, signal?: AbortSignal) =>
    send<Reply>('PATCH', at(path, id), token, body, signal);

const archives =
  (path: string) =>
  (token: string, id: string, expectedVersion: number, signal?: AbortSignal): ApiCall => ({
    method: 'DELETE',
    path: withQuery(at(path, id), { expectedVersion }),
    token,
    signal,
  });

const pages =
  (path: string) =>
  (token: string, options: PageOptions = {}) => {
    const { page, historyPage, pageSize } = options;
    const query = {
      page: page || undefined,
      historyPage: historyPage || undefined,
      pageSize: pageSize || undefined,
    };
    return get(withQuery(path, query), token);
  };

/**
 * Everything that the REST API can be asked. Each row is a method of `TandryApiClient`, and may name the type of its
 * reply: `reads<{ bills: Bill[] }>(…)`. Otherwise the reply is `unknown`.
 */
export const apiEndpoints = {
  // Signing in
  phoneLogin: (phone: string, password: string) =>
    knock<Partial<SessionTokens> | null>('/v1/auth/phone-login', { phone, password }),
  authChannels: (): ApiCall => ({ method: 'GET', path: '/v1/auth/channels' }),
  emailSignupStart: (email: string) => knock('/v1/auth/email-signup', { action: 'start', email }),
  emailResetStart: (email: string) => knock('/v1/auth/email-signup', { action: 'reset-start', email }),
  emailSignupCancel: (token: string) => send('POST', '/v1/auth/email-signup/cancel', token, {}),
  phoneSignupStart: (phone: string) => knock('/v1/auth/phone-signup', { action: 'start', phone }),
  phoneSignupComplete: (phone: string, idToken: string, password: string) =>
    knock<Partial<SessionTokens> | null>('/v1/auth/phone-signup', {
      action: 'complete',
      phone,
      idToken,
      password,
    }),
  phoneResetStart: (phone: string) => knock('/v1/auth/phone-signup', { action: 'reset-start', phone }),
  phoneReset: (phone: string, idToken: string, password: string) =>
    knock('/v1/auth/phone-signup', { action: 'reset', phone, idToken, password }),

  // Account and profile
  accountPhone: sends('POST', '/v1/account/phone'),
  accountAccess: reads('/v1/account/access'),
  currentProfile: reads<{ profile: Profile }>('/v1/me'),
  updateProfile: sends('PATCH', '/v1/profile'),
  updatePreferences: sends('PATCH', '/v1/preferences'),
  completeOnboarding: sends('POST', '/v1/onboarding'),
  deleteAccount: (token: string, signal?: AbortSignal) => ({
    ...send<{ deleted?: boolean } | null>('DELETE', '/v1/account', token, { confirmation: 'DELETE' }, signal),
    timeoutMs: 35_000,
  }),

  // Wallets, categories, budgets, bills, recurring costs
  listAccounts: reads<{ accounts: Account[] }>('/v1/accounts'),
  createAccount: creates<{ account: Account }>('/v1/accounts'),
  updateAccount: updates('/v1/accounts'),
  archiveAccount: archives('/v1/accounts'),
  accountBalances: reads('/v1/accounts/balances'),
  listCategories: reads<{ categories: Category[] }>('/v1/categories'),
  createCategory: creates('/v1/categories'),
  updateCategory: updates('/v1/categories'),
  archiveCategory: archives('/v1/categories'),
  listBudgets: reads<{ budgets: Budget[] }>('/v1/budgets'),
  createBudget: creates('/v1/budgets'),
  updateBudget: updates('/v1/budgets'),
  archiveBudget: archives('/v1/budgets'),
  listBills: reads<{ bills: Bill[] }>('/v1/bills'),
  createBill: creates('/v1/bills'),
  updateBill: updates('/v1/bills'),
  archiveBill: archives('/v1/bills'),
  listSubscriptions: reads<{ subscriptions: Subscription[] }>('/v1/subscriptions'),
  createSubscription: creates('/v1/subscriptions'),
  updateSubscription: updates('/v1/subscriptions'),
  archiveSubscription: archives('/v1/subscriptions'),

  // Transactions
  listTransactions: (token: string, options: ListTransactionsOptions = {}) => {
    const { signal, ids, count, limit, offset, from, to, kind, wallet, category } = options;
    const query = {
      limit,
      offset,
      from,
      to,
      kind,
      wallet,
      category,
      ids: ids?.join(','),
      count: count && 'exact',
    };
    return get<{ transactions: Transaction[] }>(withQuery('/v1/transactions', query), token, signal);
  },
  createTransaction: creates<{ transaction: Transaction }>('/v1/transactions'),
  updateTransaction: updates('/v1/transactions'),
  archiveTransaction: archives('/v1/transactions'),
  createTransfer: creates('/v1/transfers'),
  createRefund: (token: string, transactionId: string, body: object, key: string, signal?: AbortSignal) =>
    creates(`${at('/v1/transactions', transactionId)}/refunds`)(token, body, key, signal),
  listTransactionSplits: (token: string, transactionId: string, signal?: AbortSignal) =>
    get<{ splits: TransactionSplit[] }>(`${at('/v1/transactions', transactionId)}/splits`, token, signal),
  setTransactionSplits: (token: string, transactionId: string, body: object, signal?: AbortSignal) =>
    send('PUT', `${at('/v1/transactions', transactionId)}/splits`, token, body, signal),
  listTransactionSplitsByIds: (token: string, ids: string[], signal?: AbortSignal) => ({
    ...get<{ splits: TransactionSplit[] }>(
      withQuery('/v1/transaction-splits', { ids: ids.join(',') }),
      token,
      signal,
    ),
    refusal: (ids.length < 1 || ids.length > 25) && 'Expected 1 to 25 transaction IDs',
  }),
  resolveTransactionAttempt: (token: string, key: string, signal?: AbortSignal) => ({
    ...send<{ status: string; transaction?: Transaction }>(
      'POST',
      '/v1/transaction-attempts/resolve',
      token,
      { idempotencyKey: key },
      signal,
    ),
    refusal: (key.length < 8 || key.length > 128) && 'Invalid transaction attempt key',
  }),
  reconcileWallet: sends<{ difference: number }>('POST', '/v1/reconciliations'),

  // Receipts and keepsakes
  readReceiptWithAi: (token: string, body: object, signal?: AbortSignal) => ({
    ...send<{ result?: AiReceiptResult }>('POST', '/v1/ocr/receipt', token, body, signal),
    timeoutMs: 30_000,
  }),
  listReceipts: (token: string, signal?: AbortSignal, { transactionId }: { transactionId?: string } = {}) => {
    const query = transactionId ? `?transactionId=${encodeURIComponent(transactionId)}` : '';
    return get<{ receipts: CloudReceipt[] }>(`/v1/receipts${query}`, token, signal);
  },
  getReceipt: (token: string, id: string, signal?: AbortSignal) =>
    get<{ receipt: CloudReceipt }>(at('/v1/receipts', id), token, signal),
  createReceipt: sends<{ receipt: CloudReceipt }>('POST', '/v1/receipts'),
  updateReceipt: (token: string, id: string, body: object, signal?: AbortSignal) =>
    send<{ receipt: CloudReceipt }>('PUT', at('/v1/receipts', id), token, body, signal),
  findDuplicateReceipts: sends<{ duplicates: { id: string; matchType: string }[] }>(
    'POST',
    '/v1/receipts/duplicates',
  ),
  listOcrFallbackJobs: reads('/v1/ocr/jobs'),
  getOcrFallbackJob: (token: string, id: string, signal?: AbortSignal) =>
    get(at('/v1/ocr/jobs', id), token, signal),
  createOcrFallbackJob: sends('POST', '/v1/ocr/jobs'),
  listKeepsakes: reads<{ keepsakes: CloudKeepsake[] }>('/v1/keepsakes'),
  createKeepsake: sends<{ keepsake: CloudKeepsake }>('POST', '/v1/keepsakes'),
  updateKeepsake: updates<{ keepsake: CloudKeepsake }>('/v1/keepsakes'),
  archiveKeepsake: archives('/v1/keepsakes'),

  // Planning and forecast
  getPlanning: (token: string, month: string, signal?: AbortSignal) =>
    get<PlanningMonth>(withQuery('/v1/planning', { month }), token, signal),
  setBudgetMethod: (token: string, method: string, signal?: AbortSignal) =>
    send('PATCH', '/v1/planning', token, { method }, signal),
  transferBudgetLimit: sends('POST', '/v1/planning/transfer'),
  closeBudgetMonth: sends('POST', '/v1/planning/close'),
  forecastSettings: (token?: string | null, signal?: AbortSignal): ApiCall =>
    token
      ? get('/v1/forecast/settings', token, signal)
      : { method: 'GET', path: '/v1/forecast/settings', headers: { Accept: 'application/json' }, signal },
  cashflowLedger: reads('/v1/cashflow-ledger'),
  cashflowSchedules: reads('/v1/cashflow-schedules'),
  saveCashflowSchedule: (
    token: string,
    expectedRevision: number,
    schedule: { id: string },
    key: string,
    signal?: AbortSignal,
  ) => {
    const path = at('/v1/cashflow-schedules', schedule.id);
    return withKey(key, send('PUT', path, token, { expectedRevision, schedule }, signal));
  },
  removeCashflowSchedule: (
    token: string,
    expectedRevision: number,
    id: string,
    key: string,
    signal?: AbortSignal,
  ) => withKey(key, send('DELETE', at('/v1/cashflow-schedules', id), token, { expectedRevision }, signal)),
  cashflowSettlements: reads('/v1/cashflow-settlements'),
  saveCashflowSettlements: (
    token: string,
    expectedRevision: number,
    links: object,
    key: string,
    signal?: AbortSignal,
  ) => withKey(key, send('PUT', '/v1/cashflow-settlements', token, { expectedRevision, links }, signal)),

  // Taking the data along
  exportFinance: reads<FinanceExport>('/v1/export'),
  validateFinanceImport: sendsAll<FinanceImportSummary>('POST', '/v1/import'),
  restoreFinance: sendsAll<{ restored?: boolean }>('PUT', '/v1/import'),
  loadFinanceSnapshot: reads<{ revision: number }>('/v1/finance/snapshot'),
  saveFinanceSnapshot: sends('PUT', '/v1/finance/snapshot'),

  // Learning
  learningAiConsent: reads('/v1/learning-ai/consent'),
  setLearningAiConsent: (token: string, accepted: boolean, signal?: AbortSignal) =>
    send('PUT', '/v1/learning-ai/consent', token, { accepted }, signal),
  enqueueLearningAi: (token: string, body: object, key: string, signal?: AbortSignal) =>
    withKey(key, send('POST', '/v1/learning-ai/jobs', token, body, signal)),
  learningAiJob: (token: string, id: string, signal?: AbortSignal) =>
    get(at('/v1/learning-ai/jobs', id), token, signal),
  deleteLearningAiHistory: (token: string, signal?: AbortSignal): ApiCall => ({
    method: 'DELETE',
    path: '/v1/learning-ai/jobs',
    token,
    signal,
  }),
  submitLearningAttempt: creates('/v1/lesson-attempts'),
  learningProgress: reads<{ completions: CloudLessonCompletion[] }>('/v1/learning-progress'),
  learningActivity: reads<CloudLearningActivity>('/v1/learning/activity'),
  syncLearningActivity: (token: string, events: object[], signal?: AbortSignal) =>
    send('PUT', '/v1/learning/activity', token, { events }, signal),

  // Notices and health
  announcements: (
    { channel, locale = 'vi', versionCode }: { channel: string; locale?: string; versionCode?: number },
    token?: string | null,
  ): ApiCall => ({
    method: 'GET',
    path: withQuery('/v1/announcements', { channel, locale, versionCode: versionCode || undefined }),
    token: token || undefined,
  }),
  health: (signal?: AbortSignal): ApiCall => ({ method: 'GET', path: '/health', signal }),

  // Administration
  adminOverview: (token: string, page = 0, signal?: AbortSignal) => ({
    ...get(withQuery('/v1/admin/overview', { page }), token, signal),
    refusal: !(Number.isInteger(page) && page >= 0 && page <= 100_000) && 'Invalid admin page',
  }),
  adminUserAction: (token: string, userId: string, body: object, signal?: AbortSignal) =>
    send('POST', `${at('/v1/admin/users', userId)}/actions`, token, body, signal),
  adminVerificationSettings: pages('/v1/admin/verification-settings'),
  saveVerificationSettings: sends('POST', '/v1/admin/verification-settings'),
  adminAiSettings: pages('/v1/admin/ai-settings'),
  saveAiSettings: sends('POST', '/v1/admin/ai-settings'),
  adminForecastSettings: reads('/v1/admin/forecast-settings'),
  saveForecastSettings: sends('POST', '/v1/admin/forecast-settings'),
  adminBackups: reads('/v1/admin/backups'),
  saveBackupSettings: (token: string, settings: object) =>
    send('POST', '/v1/admin/backups', token, { action: 'settings', ...settings }),
  requestBackupRun: (token: string, reason: string) =>
    send('POST', '/v1/admin/backups', token, { action: 'run', reason }),
  adminAnnouncements: reads('/v1/admin/announcements'),
  saveAnnouncement: (token: string, announcement: object, reason: string) =>
    send('POST', '/v1/admin/announcements', token, { announcement, reason }),
  adminReleases: reads('/v1/admin/releases'),
  saveRelease: (token: string, release: object, reason: string) =>
    send('POST', '/v1/admin/releases', token, { release, reason }),
  adminLandingReleases: pages('/v1/admin/landing-releases'),
  createLandingUpload: (token: string, fields: object) =>
    send('POST', '/v1/admin/landing-releases', token, { action: 'create', ...fields }),
  landingReleaseAction: (token: string, action: string, id: string) =>
    send('POST', '/v1/admin/landing-releases', token, { action, id }),
  adminPermissions: (token: string, userId?: string) =>
    get(`/v1/admin/permissions${userId ? `?userId=${encodeURIComponent(userId)}` : ''}`, token),
  updatePermission: sends('POST', '/v1/admin/permissions'),
  updatePermissionGroup: (token: string, body: object, reason: string) =>
    send('POST', '/v1/admin/permission-groups', token, { body, reason }),
  adminAccountAction: sends('POST', '/v1/admin/account-action'),
  adminExports: (token: string, id?: string) =>
    get(`/v1/admin/exports${id ? `?id=${encodeURIComponent(id)}` : ''}`, token),
  requestAdminExport: sends('POST', '/v1/admin/exports'),
  adminPortal: (token: string, section: string, query: Record<string, string | number | boolean> = {}) =>
    get(withQuery('/v1/admin/portal', { section, ...query }), token),
  adminMutate: sends('POST', '/v1/admin/portal'),
};
