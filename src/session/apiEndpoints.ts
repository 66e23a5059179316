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

/** A request to the REST API. */
export interface ApiCall<Reply = unknown> {
  method: Method;
  path: string;
  /** The access token. Some endpoints don't need one. */
  token?: string;
  headers?: Record<string, string>;
  body?: object;
  signal?: AbortSignal;
  timeoutMs?: number;
  /** An error message if the arguments are invalid. The request is then not sent. */
  argumentError?: string | false;
  /** This field is always empty. It only tells TypeScript the type of the reply. */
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
  /** If true, the server also returns the number of matching transactions. */
  count?: boolean;
  signal?: AbortSignal;
}

interface PageOptions {
  page?: number;
  historyPage?: number;
  pageSize?: number;
}

const jsonHeaders = { 'content-type': 'application/json' };

const appendId = (path: string, id: string) => `${path}/${encodeURIComponent(id)}`;

/** Adds query parameters to the path. Empty values are ignored. */
function appendQuery(path: string, values: Record<string, string | number | boolean | undefined>) {
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries(values)) {
    if (value || value === 0) query.append(name, String(value));
  }
  const text = query.toString();
  return text ? `${path}?${text}` : path;
}

const buildGetRequest = <Reply>(path: string, token: string, signal?: AbortSignal): ApiCall<Reply> => ({
  method: 'GET',
  path,
  token,
  signal,
});

const buildWriteRequest = <Reply>(
  method: Method,
  path: string,
  token: string,
  body: object,
  signal?: AbortSignal,
): ApiCall<Reply> => ({
  method,
  path,
  token,
  headers: jsonHeaders,
  body,
  signal,
});

/** Creates a POST request that needs no access token. */
const buildPublicPostRequest = <Reply>(path: string, body: object): ApiCall<Reply> => ({
  method: 'POST',
  path,
  headers: { 'Content-Type': 'application/json', Accept: 'application/json' },
  body,
});

const withIdempotencyKey = <Reply>(key: string, call: ApiCall<Reply>): ApiCall<Reply> => ({
  ...call,
  headers: { ...call.headers, 'idempotency-key': key },
});

const withRequiredIdempotencyKey = <Reply>(key: string, call: ApiCall<Reply>): ApiCall<Reply> => ({
  ...withIdempotencyKey(key, call),
  argumentError: !key.trim() && 'Missing idempotency key',
});

// Creates an endpoint that reads data.
const defineGetEndpoint =
  <Reply>(path: string) =>
  (token: string, signal?: AbortSignal) =>
    buildGetRequest<Reply>(path, token, signal);

const defineWriteEndpoint =
  <Reply>(method: Method, path: string) =>
  (token: string, body: object, signal?: AbortSignal) =>
    buildWriteRequest<Reply>(method, path, token, body, signal);

/** Creates an endpoint with a long timeout, for requests with a lot of data. */
const defineSlowWriteEndpoint =
  <Reply>(method: Method, path: string) =>
  (token: string, body: object, signal?: AbortSignal) => ({
    ...buildWriteRequest<Reply>(method, path, token, body, signal),
    timeoutMs: 35_000,
  });

const defineCreateEndpoint =
  <Reply>(path: string) =>
  (token: string, body: object, key: string, signal?: AbortSignal) =>
    withRequiredIdempotencyKey(key, buildWriteRequest<Reply>('POST', path, token, body, signal));

const defineUpdateEndpoint =
  <Reply>(path: string) =>
  (token: string, id: string, body: object, signal?: AbortSignal) =>
    buildWriteRequest<Reply>('PATCH', appendId(path, id), token, body, signal);

const defineArchiveEndpoint =
  (path: string) =>
  (token: string, id: string, expectedVersion: number, signal?: AbortSignal): ApiCall => ({
    method: 'DELETE',
    path: appendQuery(appendId(path, id), { expectedVersion }),
    token,
    signal,
  });

const definePagedGetEndpoint =
  (path: string) =>
  (token: string, options: PageOptions = {}) => {
    const { page, historyPage, pageSize } = options;
    const query = {
      page: page || undefined,
      historyPage: historyPage || undefined,
      pageSize: pageSize || undefined,
    };
    return buildGetRequest(appendQuery(path, query), token);
  };

/** All endpoints of the REST API. */
export const apiEndpoints = {
  // Endpoints for sign-in and sign-up
  phoneLogin: (phone: string, password: string) =>
    buildPublicPostRequest<Partial<SessionTokens> | null>('/v1/auth/phone-login', { phone, password }),
  authChannels: (): ApiCall => ({ method: 'GET', path: '/v1/auth/channels' }),
  emailSignupStart: (email: string) =>
    buildPublicPostRequest('/v1/auth/email-signup', { action: 'start', email }),
  emailResetStart: (email: string) =>
    buildPublicPostRequest('/v1/auth/email-signup', { action: 'reset-start', email }),
  emailSignupCancel: (token: string) => buildWriteRequest('POST', '/v1/auth/email-signup/cancel', token, {}),
  phoneSignupStart: (phone: string) =>
    buildPublicPostRequest('/v1/auth/phone-signup', { action: 'start', phone }),
  phoneSignupComplete: (phone: string, idToken: string, password: string) =>
    buildPublicPostRequest<Partial<SessionTokens> | null>('/v1/auth/phone-signup', {
      action: 'complete',
      phone,
      idToken,
      password,
    }),
  phoneResetStart: (phone: string) =>
    buildPublicPostRequest('/v1/auth/phone-signup', { action: 'reset-start', phone }),
  phoneReset: (phone: string, idToken: string, password: string) =>
    buildPublicPostRequest('/v1/auth/phone-signup', { action: 'reset', phone, idToken, password }),

  // Endpoints for the account and the profile
  accountPhone: defineWriteEndpoint('POST', '/v1/account/phone'),
  accountAccess: defineGetEndpoint('/v1/account/access'),
  currentProfile: defineGetEndpoint<{ profile: Profile }>('/v1/me'),
  updateProfile: defineWriteEndpoint('PATCH', '/v1/profile'),
  updatePreferences: defineWriteEndpoint('PATCH', '/v1/preferences'),
  completeOnboarding: defineWriteEndpoint('POST', '/v1/onboarding'),
  deleteAccount: (token: string, signal?: AbortSignal) => ({
    ...buildWriteRequest<{ deleted?: boolean } | null>(
      'DELETE',
      '/v1/account',
      token,
      { confirmation: 'DELETE' },
      signal,
    ),
    timeoutMs: 35_000,
  }),

  // Endpoints for wallets, categories, budgets, bills and subscriptions
  listAccounts: defineGetEndpoint<{ accounts: Account[] }>('/v1/accounts'),
  createAccount: defineCreateEndpoint<{ account: Account }>('/v1/accounts'),
  updateAccount: defineUpdateEndpoint('/v1/accounts'),
  archiveAccount: defineArchiveEndpoint('/v1/accounts'),
  accountBalances: defineGetEndpoint('/v1/accounts/balances'),
  listCategories: defineGetEndpoint<{ categories: Category[] }>('/v1/categories'),
  createCategory: defineCreateEndpoint('/v1/categories'),
  updateCategory: defineUpdateEndpoint('/v1/categories'),
  archiveCategory: defineArchiveEndpoint('/v1/categories'),
  listBudgets: defineGetEndpoint<{ budgets: Budget[] }>('/v1/budgets'),
  createBudget: defineCreateEndpoint('/v1/budgets'),
  updateBudget: defineUpdateEndpoint('/v1/budgets'),
  archiveBudget: defineArchiveEndpoint('/v1/budgets'),
  listBills: defineGetEndpoint<{ bills: Bill[] }>('/v1/bills'),
  createBill: defineCreateEndpoint('/v1/bills'),
  updateBill: defineUpdateEndpoint('/v1/bills'),
  archiveBill: defineArchiveEndpoint('/v1/bills'),
  listSubscriptions: defineGetEndpoint<{ subscriptions: Subscription[] }>('/v1/subscriptions'),
  createSubscription: defineCreateEndpoint('/v1/subscriptions'),
  updateSubscription: defineUpdateEndpoint('/v1/subscriptions'),
  archiveSubscription: defineArchiveEndpoint('/v1/subscriptions'),

  // Endpoints for transactions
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
    return buildGetRequest<{ transactions: Transaction[] }>(
      appendQuery('/v1/transactions', query),
      token,
      signal,
    );
  },
  createTransaction: defineCreateEndpoint<{ transaction: Transaction }>('/v1/transactions'),
  updateTransaction: defineUpdateEndpoint('/v1/transactions'),
  archiveTransaction: defineArchiveEndpoint('/v1/transactions'),
  createTransfer: defineCreateEndpoint('/v1/transfers'),
  createRefund: (token: string, transactionId: string, body: object, key: string, signal?: AbortSignal) =>
    defineCreateEndpoint(`${appendId('/v1/transactions', transactionId)}/refunds`)(token, body, key, signal),
  listTransactionSplits: (token: string, transactionId: string, signal?: AbortSignal) =>
    buildGetRequest<{ splits: TransactionSplit[] }>(
      `${appendId('/v1/transactions', transactionId)}/splits`,
      token,
      signal,
    ),
  setTransactionSplits: (token: string, transactionId: string, body: object, signal?: AbortSignal) =>
    buildWriteRequest('PUT', `${appendId('/v1/transactions', transactionId)}/splits`, token, body, signal),
  listTransactionSplitsByIds: (token: string, ids: string[], signal?: AbortSignal) => ({
    ...buildGetRequest<{ splits: TransactionSplit[] }>(
      appendQuery('/v1/transaction-splits', { ids: ids.join(',') }),
      token,
      signal,
    ),
    argumentError: (ids.length < 1 || ids.length > 25) && 'Expected 1 to 25 transaction IDs',
  }),
  resolveTransactionAttempt: (token: string, key: string, signal?: AbortSignal) => ({
    ...buildWriteRequest<{ status: string; transaction?: Transaction }>(
      'POST',
      '/v1/transaction-attempts/resolve',
      token,
      { idempotencyKey: key },
      signal,
    ),
    argumentError: (key.length < 8 || key.length > 128) && 'Invalid transaction attempt key',
  }),
  reconcileWallet: defineWriteEndpoint<{ difference: number }>('POST', '/v1/reconciliations'),

  // Endpoints for receipts and keepsakes
  readReceiptWithAi: (token: string, body: object, signal?: AbortSignal) => ({
    ...buildWriteRequest<{ result?: AiReceiptResult }>('POST', '/v1/ocr/receipt', token, body, signal),
    timeoutMs: 30_000,
  }),
  listReceipts: (token: string, signal?: AbortSignal, { transactionId }: { transactionId?: string } = {}) => {
    const query = transactionId ? `?transactionId=${encodeURIComponent(transactionId)}` : '';
    return buildGetRequest<{ receipts: CloudReceipt[] }>(`/v1/receipts${query}`, token, signal);
  },
  getReceipt: (token: string, id: string, signal?: AbortSignal) =>
    buildGetRequest<{ receipt: CloudReceipt }>(appendId('/v1/receipts', id), token, signal),
  createReceipt: defineWriteEndpoint<{ receipt: CloudReceipt }>('POST', '/v1/receipts'),
  updateReceipt: (token: string, id: string, body: object, signal?: AbortSignal) =>
    buildWriteRequest<{ receipt: CloudReceipt }>('PUT', appendId('/v1/receipts', id), token, body, signal),
  findDuplicateReceipts: defineWriteEndpoint<{ duplicates: { id: string; matchType: string }[] }>(
    'POST',
    '/v1/receipts/duplicates',
  ),
  listOcrFallbackJobs: defineGetEndpoint('/v1/ocr/jobs'),
  getOcrFallbackJob: (token: string, id: string, signal?: AbortSignal) =>
    buildGetRequest(appendId('/v1/ocr/jobs', id), token, signal),
  createOcrFallbackJob: defineWriteEndpoint('POST', '/v1/ocr/jobs'),
  listKeepsakes: defineGetEndpoint<{ keepsakes: CloudKeepsake[] }>('/v1/keepsakes'),
  createKeepsake: defineWriteEndpoint<{ keepsake: CloudKeepsake }>('POST', '/v1/keepsakes'),
  updateKeepsake: defineUpdateEndpoint<{ keepsake: CloudKeepsake }>('/v1/keepsakes'),
  archiveKeepsake: defineArchiveEndpoint('/v1/keepsakes'),

  // Endpoints for budget planning and forecasts
  getPlanning: (token: string, month: string, signal?: AbortSignal) =>
    buildGetRequest<PlanningMonth>(appendQuery('/v1/planning', { month }), token, signal),
  setBudgetMethod: (token: string, method: string, signal?: AbortSignal) =>
    buildWriteRequest('PATCH', '/v1/planning', token, { method }, signal),
  transferBudgetLimit: defineWriteEndpoint('POST', '/v1/planning/transfer'),
  closeBudgetMonth: defineWriteEndpoint('POST', '/v1/planning/close'),
  forecastSettings: (token?: string | null, signal?: AbortSignal): ApiCall =>
    token
      ? buildGetRequest('/v1/forecast/settings', token, signal)
      : { method: 'GET', path: '/v1/forecast/settings', headers: { Accept: 'application/json' }, signal },
  cashflowLedger: defineGetEndpoint('/v1/cashflow-ledger'),
  cashflowSchedules: defineGetEndpoint('/v1/cashflow-schedules'),
  saveCashflowSchedule: (
    token: string,
    expectedRevision: number,
    schedule: { id: string },
    key: string,
    signal?: AbortSignal,
  ) => {
    const path = appendId('/v1/cashflow-schedules', schedule.id);
    return withIdempotencyKey(
      key,
      buildWriteRequest('PUT', path, token, { expectedRevision, schedule }, signal),
    );
  },
  removeCashflowSchedule: (
    token: string,
    expectedRevision: number,
    id: string,
    key: string,
    signal?: AbortSignal,
  ) =>
    withIdempotencyKey(
      key,
      buildWriteRequest(
        'DELETE',
        appendId('/v1/cashflow-schedules', id),
        token,
        { expectedRevision },
        signal,
      ),
    ),
  cashflowSettlements: defineGetEndpoint('/v1/cashflow-settlements'),
  saveCashflowSettlements: (
    token: string,
    expectedRevision: number,
    links: object,
    key: string,
    signal?: AbortSignal,
  ) =>
    withIdempotencyKey(
      key,
      buildWriteRequest('PUT', '/v1/cashflow-settlements', token, { expectedRevision, links }, signal),
    ),

  // Endpoints for exporting, importing and backing up all data
  exportFinance: defineGetEndpoint<FinanceExport>('/v1/export'),
  validateFinanceImport: defineSlowWriteEndpoint<FinanceImportSummary>('POST', '/v1/import'),
  restoreFinance: defineSlowWriteEndpoint<{ restored?: boolean }>('PUT', '/v1/import'),
  loadFinanceSnapshot: defineGetEndpoint<{ revision: number }>('/v1/finance/snapshot'),
  saveFinanceSnapshot: defineWriteEndpoint('PUT', '/v1/finance/snapshot'),

  // Endpoints for lessons
  learningAiConsent: defineGetEndpoint('/v1/learning-ai/consent'),
  setLearningAiConsent: (token: string, accepted: boolean, signal?: AbortSignal) =>
    buildWriteRequest('PUT', '/v1/learning-ai/consent', token, { accepted }, signal),
  enqueueLearningAi: (token: string, body: object, key: string, signal?: AbortSignal) =>
    withIdempotencyKey(key, buildWriteRequest('POST', '/v1/learning-ai/jobs', token, body, signal)),
  learningAiJob: (token: string, id: string, signal?: AbortSignal) =>
    buildGetRequest(appendId('/v1/learning-ai/jobs', id), token, signal),
  deleteLearningAiHistory: (token: string, signal?: AbortSignal): ApiCall => ({
    method: 'DELETE',
    path: '/v1/learning-ai/jobs',
    token,
    signal,
  }),
  submitLearningAttempt: defineCreateEndpoint('/v1/lesson-attempts'),
  learningProgress: defineGetEndpoint<{ completions: CloudLessonCompletion[] }>('/v1/learning-progress'),
  learningActivity: defineGetEndpoint<CloudLearningActivity>('/v1/learning/activity'),
  syncLearningActivity: (token: string, events: object[], signal?: AbortSignal) =>
    buildWriteRequest('PUT', '/v1/learning/activity', token, { events }, signal),

  // Endpoints for announcements and for checking whether the server works
  announcements: (
    { channel, locale = 'vi', versionCode }: { channel: string; locale?: string; versionCode?: number },
    token?: string | null,
  ): ApiCall => ({
    method: 'GET',
    path: appendQuery('/v1/announcements', { channel, locale, versionCode: versionCode || undefined }),
    token: token || undefined,
  }),
  health: (signal?: AbortSignal): ApiCall => ({ method: 'GET', path: '/health', signal }),

  // Endpoints for administrators
  adminOverview: (token: string, page = 0, signal?: AbortSignal) => ({
    ...buildGetRequest(appendQuery('/v1/admin/overview', { page }), token, signal),
    argumentError: !(Number.isInteger(page) && page >= 0 && page <= 100_000) && 'Invalid admin page',
  }),
  adminUserAction: (token: string, userId: string, body: object, signal?: AbortSignal) =>
    buildWriteRequest('POST', `${appendId('/v1/admin/users', userId)}/actions`, token, body, signal),
  adminVerificationSettings: definePagedGetEndpoint('/v1/admin/verification-settings'),
  saveVerificationSettings: defineWriteEndpoint('POST', '/v1/admin/verification-settings'),
  adminAiSettings: definePagedGetEndpoint('/v1/admin/ai-settings'),
  saveAiSettings: defineWriteEndpoint('POST', '/v1/admin/ai-settings'),
  adminForecastSettings: defineGetEndpoint('/v1/admin/forecast-settings'),
  saveForecastSettings: defineWriteEndpoint('POST', '/v1/admin/forecast-settings'),
  adminBackups: defineGetEndpoint('/v1/admin/backups'),
  saveBackupSettings: (token: string, settings: object) =>
    buildWriteRequest('POST', '/v1/admin/backups', token, { action: 'settings', ...settings }),
  requestBackupRun: (token: string, reason: string) =>
    buildWriteRequest('POST', '/v1/admin/backups', token, { action: 'run', reason }),
  adminAnnouncements: defineGetEndpoint('/v1/admin/announcements'),
  saveAnnouncement: (token: string, announcement: object, reason: string) =>
    buildWriteRequest('POST', '/v1/admin/announcements', token, { announcement, reason }),
  adminReleases: defineGetEndpoint('/v1/admin/releases'),
  saveRelease: (token: string, release: object, reason: string) =>
    buildWriteRequest('POST', '/v1/admin/releases', token, { release, reason }),
  adminLandingReleases: definePagedGetEndpoint('/v1/admin/landing-releases'),
  createLandingUpload: (token: string, fields: object) =>
    buildWriteRequest('POST', '/v1/admin/landing-releases', token, { action: 'create', ...fields }),
  landingReleaseAction: (token: string, action: string, id: string) =>
    buildWriteRequest('POST', '/v1/admin/landing-releases', token, { action, id }),
  adminPermissions: (token: string, userId?: string) =>
    buildGetRequest(`/v1/admin/permissions${userId ? `?userId=${encodeURIComponent(userId)}` : ''}`, token),
  updatePermission: defineWriteEndpoint('POST', '/v1/admin/permissions'),
  updatePermissionGroup: (token: string, body: object, reason: string) =>
    buildWriteRequest('POST', '/v1/admin/permission-groups', token, { body, reason }),
  adminAccountAction: defineWriteEndpoint('POST', '/v1/admin/account-action'),
  adminExports: (token: string, id?: string) =>
    buildGetRequest(`/v1/admin/exports${id ? `?id=${encodeURIComponent(id)}` : ''}`, token),
  requestAdminExport: defineWriteEndpoint('POST', '/v1/admin/exports'),
  adminPortal: (token: string, section: string, query: Record<string, string | number | boolean> = {}) =>
    buildGetRequest(appendQuery('/v1/admin/portal', { section, ...query }), token),
  adminMutate: defineWriteEndpoint('POST', '/v1/admin/portal'),
};
