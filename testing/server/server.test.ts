/*
 * Runs the app's API client and real Supabase clients against a fake server over HTTPS, so that
 * requests, routes and stored rows are checked together. The tests share one server and its data,
 * and stay apart because they work with accounts of their own. Many follow the same path: add an
 * account, sign in for a token, send requests that carry a key, then compare the replies with the
 * rows in `server.stored`. Injected faults are cleared after each test, so an unused one can't
 * break the next. The restart test runs two servers of its own on the same file.
 */
import { join } from 'node:path';
import { createClient, type SupabaseClient } from '@supabase/supabase-js';
import { summarizeCurrencies } from '@/src/ledger/currencySummary';
import { ledgerOpening } from '@/src/planning/cashflow/ledgerFacts';
import { parseLedgerSnapshot } from '@/src/planning/cashflow/ledgerSnapshot';
import { request } from '@/src/platform/http';
import { type ApiError, TandryApiClient } from '@/src/session/apiClient';
import type { SessionTokens } from '@/src/session/useAuth';
import { aBudget, aFinanceDocument, anAccount, aTransaction } from '../records';
import { testPhone as device } from '../testPhone';
import { type FakeServer, startFakeServer } from './startFakeServer';

let server: FakeServer;
let api: TandryApiClient;
/**
 * Collects the clients from `createPhoneClient`, so that `afterAll` can close their channels
 * before the server stops.
 */
const backends: SupabaseClient[] = [];

beforeAll(async () => {
  server = await startFakeServer();
  // The short timeout keeps the tests fast in which the server never answers, such as the one with
  // the fault "ignore".
  api = new TandryApiClient(server.address, { requestTimeoutMs: 1000 });
});
afterEach(() => server.clearFaults());
afterAll(async () => {
  // Uses fake timers, because the client starts a timer of ten seconds when it disconnects.
  jest.useFakeTimers();
  await Promise.all(backends.map((backend) => backend.removeAllChannels()));
  jest.useRealTimers();
  await server.stop();
});

/** The Supabase client of one phone. */
function createPhoneClient() {
  // Nothing is saved or refreshed in the background, so each client acts as a separate phone and a
  // test decides when a token is used. With PKCE, a sign-in code can only be exchanged by the
  // client that started the sign-in.
  const options = { auth: { persistSession: false, autoRefreshToken: false, flowType: 'pkce' } } as const;
  const backend = createClient(server.address, 'test-key', options);
  backends.push(backend);
  return backend;
}

/**
 * Several tests calculate with these values: the refund and split limits follow from the amount of
 * 50,000, and the date lies in March 2026, the month that the budget test closes.
 */
const transactionFields = {
  title: 'Phở bò',
  amount: 50_000,
  kind: 'expense',
  occurredAt: '2026-03-02T05:00:00.000Z',
};

/**
 * Goes through the API for the wallet instead of filling the tables, so the wallet exists just as
 * the app would create it. It starts at 0 VND, which the reconciliation test relies on.
 */
async function addAccountWithWallet() {
  const account = server.addAccount();
  const token = server.signIn(account).access_token;
  const wallet = { name: 'Tiền mặt', kind: 'cash', currencyCode: 'VND', openingBalance: 0 };
  const made = await api.createAccount(token, wallet, `${account.id}:wallet`);
  return { account, token, wallet: made.account };
}

test('creates an account with a code from an email', async () => {
  const { auth } = createPhoneClient();
  const email = 'lan@tandry.test';
  await api.emailSignupStart(email);
  // The first call only asks whether the address may sign up. This one creates the code, and marks
  // the user as having no password yet.
  await auth.signInWithOtp({ email, options: { data: { password_setup_required: true } } });
  const code = await server.codeFor(email);
  // The real code isn't known in advance, so the wrong one is chosen to differ from it in every
  // case.
  const wrong = code === '000000' ? '111111' : '000000';
  const rejected = await auth.verifyOtp({ email, token: wrong, type: 'email' });
  expect(rejected.error?.code).toBe('otp_expired');

  const { data } = await auth.verifyOtp({ email, token: code, type: 'email' });
  const token = data.session!.access_token;
  // The session is valid at this point, but the account stays blocked until the password is set.
  await expect(api.accountAccess(token)).rejects.toMatchObject({
    status: 403,
    message: 'Password setup required',
  });
  expect((await auth.updateUser({ password: 'short' })).error?.code).toBe('weak_password');
  // Clears the mark in the same update that sets the password. The same token is then accepted,
  // without a new sign-in.
  await auth.updateUser({ password: 'Bun-Cha-2026!', data: { password_setup_required: false } });
  expect(await api.accountAccess(token)).toEqual({ staff: false, mobileAllowed: true });
  // The address counts as registered only now. Before the password was set, the same call would
  // have been allowed.
  await expect(api.emailSignupStart(email)).rejects.toMatchObject({ status: 409 });

  const secondSignIn = await createPhoneClient().auth.signInWithPassword({
    email,
    password: 'Bun-Cha-2026!',
  });
  expect(secondSignIn.data.user?.id).toBe(data.user?.id);
  // Differs from the right password in one digit only.
  const failed = await createPhoneClient().auth.signInWithPassword({ email, password: 'Bun-Cha-2025!' });
  expect(failed.error?.code).toBe('invalid_credentials');
});

test('creates an account with a code from an SMS', async () => {
  const number = '+84912345678';
  await api.phoneSignupStart(number);
  // Plays the part of the SMS provider's client. It returns the parsed body without checking the
  // status, so a refused request shows up as missing fields in the next step.
  const callSmsService = async (action: string, body: object) => {
    const headers = { 'content-type': 'application/json' };
    const reply = await request(`${server.address}/phone-proof/${action}`, {
      method: 'POST',
      headers,
      body: JSON.stringify(body),
    });
    return JSON.parse(await reply.text());
  };
  // `phoneSignupStart` has only recorded that a sign-up is in progress. The code is sent here, and
  // `confirm` exchanges it for the token that proves ownership of the number.
  const { verificationId } = await callSmsService('send', { phone: number });
  const { idToken } = await callSmsService('confirm', { verificationId, code: await server.codeFor(number) });
  await api.phoneSignupComplete(number, idToken, 'Bun-Cha-2026!');

  const tokens = await api.phoneLogin(number, 'Bun-Cha-2026!');
  const { data } = await createPhoneClient().auth.setSession(tokens as SessionTokens);
  // Supabase returns phone numbers without the plus sign.
  expect(data.user?.phone).toBe('84912345678');
  // The token itself is still valid for an hour, but completing the sign-up has removed the flow
  // that it belonged to. The server therefore asks for a new code before it looks at the token.
  await expect(api.phoneReset(number, idToken, 'Banh-Mi-2026!')).rejects.toMatchObject({
    status: 403,
    message: 'Please request a new code',
  });
});

test('signs the user out if an old token is used', async () => {
  const { auth } = createPhoneClient();
  const { refresh_token: first } = server.signIn(server.addAccount());
  // The server replaces the first token, but the phone never learns the new one. The client's
  // retry sends the first token again, and this must still work, or a bad connection would sign
  // users out.
  server.injectFault({ on: 'POST /auth/v1/token', fault: 'lose-reply' });
  // Hides a single error message. Later calls reach the real console again.
  jest.spyOn(console, 'error').mockImplementationOnce(() => {});
  const { data } = await auth.refreshSession({ refresh_token: first });
  const { refresh_token: second } = data.session!;
  // Using the second token proves that the phone has received it. From here on, the first token
  // counts as reused.
  await auth.refreshSession({ refresh_token: second });
  expect((await auth.refreshSession({ refresh_token: first })).error?.code).toBe(
    'refresh_token_already_used',
  );
  // The reuse has ended the whole session, so even the newer token is gone.
  expect((await auth.refreshSession({ refresh_token: second })).error?.code).toBe('refresh_token_not_found');
});

test('supports sign-in with Google', async () => {
  const { auth } = createPhoneClient();
  const email = 'minh@tandry.test';
  const idTokenSignIn = await auth.signInWithIdToken({
    provider: 'google',
    token: server.googleToken(email),
  });

  const redirectTo = 'tandry://auth/callback';
  const { data } = await auth.signInWithOAuth({ provider: 'google', options: { redirectTo } });
  const page = await (await fetch(data.url!)).text();
  const form = new URLSearchParams({ email });
  // Copies the hidden fields of the page into the form, as a browser would. The pattern expects
  // `name` directly before `value`.
  for (const [, name, value] of page.matchAll(/name="(\w+)" value="([^"]*)"/g)) form.set(name!, value!);
  // The redirect leads to the app's own URL scheme, which `fetch` can't follow, so the code is
  // read from the header instead.
  const reply = await fetch(`${server.address}/auth/v1/google?${form}`, { redirect: 'manual' });
  const code = new URL(reply.headers.get('location')!).searchParams.get('code')!;
  // Must use the same client as `signInWithOAuth`, because that one holds the PKCE verifier. Both
  // ways of signing in have to lead to the same user.
  const pageSignIn = await auth.exchangeCodeForSession(code);
  expect(pageSignIn.data.user?.id).toBe(idTokenSignIn.data.user?.id);
  expect((await auth.exchangeCodeForSession(code)).error).not.toBeNull();
});

test('creates only one record if a request is repeated', async () => {
  const { account, token, wallet } = await addAccountWithWallet();
  const expense = { ...transactionFields, accountId: wallet.id };
  // The key is fixed, so each call counts as a repetition of the same request.
  const create = () => api.createTransaction(token, expense, `${account.id}:lunch`);
  const { transaction } = await create();
  // Always sends the version from the creation, which is 1. The first edit raises the stored
  // version to 2, so the second edit is out of date and gets 409.
  const edit = (title: string) =>
    api.updateTransaction(token, transaction.id, { expectedVersion: transaction.version, title });
  await edit('Phở gà');
  await expect(edit('Bún bò')).rejects.toMatchObject({ status: 409 });
  // The repeated request gets the original reply with the old title, while the stored row keeps
  // the edit.
  expect(await create()).toEqual({ transaction });
  expect(server.stored('transactions', account)).toMatchObject([{ title: 'Phở gà', version: 2 }]);

  const other = server.signIn(server.addAccount()).access_token;
  // Version 2 is current, so the refusal can only come from the owner check. The reply is 404, as
  // if the record didn't exist.
  await expect(api.archiveTransaction(other, transaction.id, 2)).rejects.toMatchObject({ status: 404 });
  await api.archiveTransaction(token, transaction.id, 2);
  expect(await api.listTransactions(token)).toEqual({ transactions: [] });
  // Needs a new key, since the old one would stand for the lunch that was already created.
  await expect(
    api.createTransaction(token, { ...expense, accountId: 'elsewhere' }, 'a-new-key'),
  ).rejects.toMatchObject({ status: 422 });
});

test('rejects a request that the app has canceled', async () => {
  const { token, wallet } = await addAccountWithWallet();
  const attempt = () =>
    api.createTransaction(token, { ...transactionFields, accountId: wallet.id }, 'receipt-draft');
  // Asking about a key that was never used gives it up for good. A request that arrives late with
  // this key must not create a record after the app has told the user that it failed.
  expect(await api.resolveTransactionAttempt(token, 'receipt-draft')).toEqual({ status: 'abandoned' });
  await expect(attempt()).rejects.toMatchObject({ status: 409 });
});

test('rejects a refund that is larger than the payment', async () => {
  const { account, token, wallet } = await addAccountWithWallet();
  const bank = { name: 'Ngân hàng', kind: 'bank', currencyCode: 'VND', openingBalance: 0 };
  const { account: other } = await api.createAccount(token, bank, `${account.id}:bank`);
  const { title, amount, occurredAt } = transactionFields;
  const walletIds = { sourceAccountId: wallet.id, destinationAccountId: other.id };
  await api.createTransfer(token, { title, amount, occurredAt, ...walletIds }, 'transfer');
  const { transaction } = await api.createTransaction(
    token,
    { ...transactionFields, accountId: wallet.id },
    'an-expense',
  );
  // The amount is part of the key, so the two refunds are separate requests and not a repetition.
  const refund = (part: number) =>
    api.createRefund(token, transaction.id, { amount: part, note: '', occurredAt }, `refund of ${part}`);
  await refund(30_000);
  // 30,000 of 50,000 is already refunded, which leaves 20,000. This is one too many.
  await expect(refund(20_001)).rejects.toMatchObject({ status: 422 });

  const [food, market] = server.stored('categories', account);
  // The parts must add up to the full 50,000: 20,000 + 20,000 is refused, and 30,000 + 20,000
  // fits. The refused attempt doesn't raise the version, so both calls can expect version 1.
  const split = (first: number) => {
    const splits = [
      { amount: first, categoryId: food!.id },
      { amount: 20_000, categoryId: market!.id },
    ];
    return api.setTransactionSplits(token, transaction.id, { expectedVersion: 1, splits });
  };
  await expect(split(20_000)).rejects.toMatchObject({ status: 422 });
  await expect(split(30_000)).resolves.toMatchObject({ transaction: { version: 2 }, splits: { length: 2 } });
  expect(await api.listTransactionSplitsByIds(token, [transaction.id])).toMatchObject({
    splits: { length: 2 },
  });

  // The amount can't be less than the splits or the refunds.
  const changeAmount = (newAmount: number, expectedVersion: number) =>
    api.updateTransaction(token, transaction.id, { expectedVersion, amount: newAmount });
  // The splits still add up to 50,000, so they wouldn't match the new amount.
  await expect(changeAmount(60_000, 2)).rejects.toMatchObject({ status: 422 });
  // Removing the splits is a change too and raises the version to 3. After that, only the refund
  // of 30,000 limits the amount, and exactly 30,000 is allowed.
  await api.setTransactionSplits(token, transaction.id, { expectedVersion: 2, splits: [] });
  await expect(changeAmount(29_999, 3)).rejects.toMatchObject({ status: 422 });
  await changeAmount(30_000, 3);
});

test('rejects a budget transfer that is too large', async () => {
  const { account, token, wallet } = await addAccountWithWallet();
  const [food, leisure] = [aBudget({ defaultLimit: 100_000 }), aBudget({ categoryId: 'guest-cat-leisure' })];
  const closed = { month: '2026-03', closedAt: '', income: 0, expense: 0, note: '', rollover: false };
  // Fills the tables directly, because the month has to be closed before the requests below.
  server.fill(account, { budgets: [food, leisure], planningCloses: { '2026-03': closed } });
  const move = (amount: number) => {
    const walletIds = { sourceBudgetId: food.id, destinationBudgetId: leisure.id };
    return api.transferBudgetLimit(token, { ...walletIds, month: '2026-04', amount });
  };
  await expect(move(100_001)).rejects.toMatchObject({ status: 422 });
  await move(40_000);
  // Food drops from 100,000 to 60,000, and leisure rises from its default of 3,000,000 to
  // 3,040,000.
  expect(await api.getPlanning(token, '2026-04')).toMatchObject({
    close: null,
    periods: [
      { budgetId: food.id, limit: 60_000 },
      { budgetId: leisure.id, limit: 3_040_000 },
    ],
  });

  const create = (occurredAt: string) =>
    api.createTransaction(
      token,
      { ...transactionFields, occurredAt, accountId: wallet.id },
      `${account.id}:${occurredAt}`,
    );
  await expect(create(transactionFields.occurredAt)).rejects.toMatchObject({ status: 409 });
  const { transaction } = await create('2026-04-01T00:00:00.000Z');
  // Moving an existing record into the closed month is refused like creating one there. Version 1
  // is current, so the 409 doesn't come from a version conflict.
  await expect(
    api.updateTransaction(token, transaction.id, {
      expectedVersion: 1,
      occurredAt: transactionFields.occurredAt,
    }),
  ).rejects.toMatchObject({ status: 409 });
});

test('returns dollar amounts in cents', async () => {
  const account = server.addAccount();
  const money = aFinanceDocument({ transactions: 30 });
  const dollars = anAccount({ id: 'dollars', currencyCode: 'USD', openingBalance: 100 });
  const coffee = aTransaction({ accountId: dollars.id, amount: 4 });
  server.fill(account, {
    ...money,
    accounts: [...money.accounts, dollars],
    transactions: [...money.transactions, coffee],
  });
  const snapshot = parseLedgerSnapshot(await api.cashflowLedger(server.signIn(account).access_token));
  // 100 dollars minus 4 for the coffee leaves 96 dollars, which is 9600 cents. Dong have no
  // smaller unit, so the VND balance below is compared unchanged.
  expect(ledgerOpening(snapshot, [dollars.id], 'USD', 0)).toMatchObject({ balance: 9600 });
  const { totals } = summarizeCurrencies(money.accounts, money.transactions, '2026-03', 'UTC');
  const wallets = money.accounts.map(({ id }) => id);
  expect(ledgerOpening(snapshot, wallets, 'VND', 0).balance).toBe(totals[0]?.balance);
  const times = snapshot.entries.map(({ occurredAt }) => occurredAt);
  // Newest entries come first. Sorts a copy, because `sort` would change `times` itself and the
  // check would compare the list with itself.
  expect(times).toEqual([...times].sort().reverse());
});

test('tells users only about changes to their own records', async () => {
  const { account, token, wallet } = await addAccountWithWallet();
  const backend = createPhoneClient();
  await backend.auth.setSession(server.signIn(account));
  const receivedEvents: string[] = [];
  const states: string[] = [];
  const filter = `user_id=eq.${account.id}`;
  backend
    .channel('finance-sync')
    .on(
      'postgres_changes',
      { event: '*', schema: 'public', table: 'transactions', filter },
      ({ eventType }) => receivedEvents.push(eventType),
    )
    .subscribe((state) => states.push(state));
  // Has no time limit of its own. If the condition is never met, Jest's timeout ends the test.
  const waitFor = async (ready: () => boolean) => {
    while (!ready()) await new Promise((resolve) => setTimeout(resolve, 20));
  };
  // Changes made before the subscription is confirmed could be missed.
  await waitFor(() => states.includes('SUBSCRIBED'));

  const otherAccount = await addAccountWithWallet();
  // The stranger's record is created first. If its event were delivered, the list would hold two
  // entries instead of one.
  await api.createTransaction(
    otherAccount.token,
    { ...transactionFields, accountId: otherAccount.wallet.id },
    'a-stranger',
  );
  await api.createTransaction(token, { ...transactionFields, accountId: wallet.id }, 'their own');
  await waitFor(() => receivedEvents.length > 0);
  expect(receivedEvents).toEqual(['INSERT']);

  server.dropFeedConnections();
  // The client has to subscribe again by itself after the connection is lost.
  await waitFor(() => states.filter((state) => state === 'SUBSCRIBED').length === 2);
  expect(states).toContain('CHANNEL_ERROR');
});

test('requires a signed link for files of other users', async () => {
  const { account } = await addAccountWithWallet();
  const openBucket = async (user: { id: string }) => {
    const backend = createPhoneClient();
    await backend.auth.setSession(server.signIn(user));
    return backend.storage.from('tandry-media');
  };
  const ownBucket = await openBucket(account);
  // The folder is the user's ID. The Vietnamese file name also checks that paths are encoded
  // correctly in URLs.
  const path = `${account.id}/receipts/phở.jpg`;
  const photo = new Uint8Array([0xff, 0xd8, 0xff]);
  const upload = () => ownBucket.upload(path, photo, { contentType: 'image/jpeg', upsert: false });
  expect((await upload()).error).toBeNull();
  expect((await upload()).error).toMatchObject({ statusCode: '409' });

  const { data } = await ownBucket.createSignedUrl(path, 60);
  // Only the link is passed on, without a session, so its signature alone has to grant access.
  const reply = await request(data!.signedUrl);
  expect(await reply.bytes()).toEqual(photo);
  const otherAccount = await openBucket(server.addAccount());
  expect((await otherAccount.createSignedUrl(path, 60)).error).toMatchObject({ status: 403 });
  expect((await ownBucket.remove([path])).data).toHaveLength(1);
});

// Each row holds the fault, the status that the app sees, and the number of records stored after
// the failure. A count of 1 means that the server had saved the record before the reply went
// wrong.
test.each([
  ['disconnect', 0, 0],
  ['ignore', 0, 0],
  ['lose-reply', 0, 1],
  ['withhold-reply', 0, 1],
  ['cut-reply', undefined, 1],
  ['gateway-timeout', 504, 1],
  [500, 500, 0],
] as const)('simulates a server error: %s', async (fault, status, recordCount) => {
  const { account, token, wallet } = await addAccountWithWallet();
  server.injectFault({ on: 'POST /v1/transactions', fault });
  const create = () =>
    api.createTransaction(token, { ...transactionFields, accountId: wallet.id }, 'the same key');
  const failure = await create().catch((error) => error);
  expect((failure as ApiError).status).toBe(status);
  expect(server.stored('transactions', account)).toHaveLength(recordCount);
  // The app can't tell whether the first attempt was saved. Repeating it with the same key must
  // lead to one record in either case.
  await create();
  expect(server.stored('transactions', account)).toHaveLength(1);
});

test('the test server keeps its data after a restart', async () => {
  const file = join(device.folder, 'server.db');
  const first = await startFakeServer({ file });
  const account = first.addAccount();
  first.fill(account, aFinanceDocument({ transactions: 150 }));
  const { access_token: token } = first.signIn(account);
  // The second server reuses this port, so the address in `client` stays valid.
  const port = Number(new URL(first.address).port);
  first.goOffline();
  const client = new TandryApiClient(first.address);
  await expect(client.listTransactions(token)).rejects.toMatchObject({ status: 0 });
  // Closes the file before the second server opens it.
  await first.stop();

  const second = await startFakeServer({ file, port });
  // The old token still works, because the key that signs tokens is kept with the data. Of 150
  // records, 50 are left after the first 100.
  const page = await client.listTransactions(token, {
    limit: 100,
    offset: 100,
  });
  expect(page.transactions).toHaveLength(50);
  await second.stop();
});

test('corrects a wallet balance only once if the request is repeated', async () => {
  const { account, token, wallet } = await addAccountWithWallet();
  // 23:30 on 2 March in New York.
  const lateTransaction = {
    ...transactionFields,
    accountId: wallet.id,
    occurredAt: '2026-03-03T04:30:00.000Z',
  };
  const made = await api.createTransaction(token, lateTransaction, `${account.id}:late`);
  const request = {
    accountId: wallet.id,
    statementDate: '2026-03-02',
    statementBalance: -60_000,
    selectedTransactionIds: [made.transaction.id],
    reason: 'phí',
    requestId: `${account.id}:march`,
  };
  // The correction is saved although the app sees a failure, so the next call is a true
  // repetition.
  server.injectFault({ on: 'POST /v1/reconciliations', fault: 'lose-reply' });
  await expect(api.reconcileWallet(token, request)).rejects.toMatchObject({ status: 0 });
  // The payment brings the wallet from 0 to -50,000, and the statement says -60,000, so -10,000 is
  // missing. In UTC the payment falls on 3 March, after the statement date. If it were left out,
  // the difference would be -60,000.
  expect(await api.reconcileWallet(token, request)).toEqual({ difference: -10_000 });
  const marks = { reconciledAccountIds: [wallet.id] };
  // Two rows, the payment and a single correction, both marked as reconciled. The correction's
  // amount is positive although the difference is negative.
  expect(server.stored('transactions', account)).toMatchObject([marks, { ...marks, amount: 10_000 }]);

  // A request ID is tied to its content and its user. Changing the reason, or sending the ID from
  // another account, is a conflict and not a repetition.
  await expect(api.reconcileWallet(token, { ...request, reason: '' })).rejects.toMatchObject({ status: 409 });
  const otherAccount = await addAccountWithWallet();
  await expect(api.reconcileWallet(otherAccount.token, request)).rejects.toMatchObject({ status: 409 });
});
