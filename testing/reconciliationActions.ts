import assert from 'node:assert/strict';
import { activeWallets } from '@/src/ledger/activeWallets';
import { clearedBalance, upToStatement } from '@/src/ledger/guestReconciliation';
import {
  decodeReconciliationRequest,
  encodeReconciliationRequest,
  type ReconciliationRequest,
} from '@/src/ledger/reconciliation';
import type { Transaction } from '@/src/ledger/records';
import type { RefreshOptions } from '@/src/sync/useServerLoad';
import type { ReconciliationOutcome } from '@/src/transactions/reconcile/sendReconciliation';
import { stopAfter } from './crashAtEveryWrite';
import { between, pick } from './random';
import { nameOf, storedRecords } from './syncExpectations';
import {
  anyOf,
  begin,
  beOnTheRoad,
  flush,
  haveGoodConnection,
  type Idea,
  inOrder,
  type Life,
  rest,
  startAnew,
} from './syncSimulation';
import { waitUntil } from './waitUntil';

const isAdjustment = ({ title }: Transaction) => title === 'Điều chỉnh đối soát';

const isUpToDate = ({ app, desk }: Life) => desk.isUpToDate(app.now.transactions, app.now.sync);

export const reconcile: Idea = async (life) => {
  const { app } = life;
  haveGoodConnection(life);
  await waitUntil(async () => {
    await flush(app);
    if (app.now.transactions.error) await app.now.transactions.refresh();
    await app.allDrawn();
    return isUpToDate(life);
  }, 60_000);
  beOnTheRoad(life);
  const wallet = anyOf(life, activeWallets(app.now.accounts.accounts));
  if (wallet) await compareWithStatement(life, wallet.name);
};

/** The bank also knows of fees and interest that nobody wrote down, and has yet to hear of some entries. */
async function compareWithStatement(life: Life, walletName: string): Promise<void> {
  const { server, account, app, random, beliefs, unnoted } = life;
  // Nobody taps before the screen shows what came of the last time.
  await app.allDrawn();
  const { accounts, transactions } = app.now;
  const wallet = accounts.accounts.find(({ name }) => name === walletName);
  if (!wallet || !isUpToDate(life)) return;

  const fees = (unnoted.get(wallet.name) ?? 0) + 1000 * between(random, -9, 9);
  unnoted.set(wallet.name, fees);
  const statementDate = '2026-03-31';
  const ticked = inOrder(upToStatement(transactions.transactions, wallet, statementDate)).filter(
    (entry) => isAdjustment(entry) || entry.reconciledAccountIds?.includes(wallet.id) || random() < 0.7,
  );
  const movedBy = (name: string) => beliefs.get(name)?.moves[wallet.name] ?? 0;
  const total = (entries: Transaction[]) => entries.reduce((sum, entry) => sum + movedBy(nameOf(entry)), 0);
  const noted = ticked.filter((entry) => !isAdjustment(entry));
  const statementBalance = movedBy(wallet.name) + total(noted) + fees;
  const difference = statementBalance - clearedBalance(wallet, ticked);
  const { name, belief } = begin(life, { note: null, moves: { [wallet.name]: difference } });
  const request = {
    accountId: wallet.id,
    statementDate,
    statementBalance,
    selectedTransactionIds: ticked.map(({ id }) => id),
    reason: name,
  };
  const news = await sendStatement(life, encodeReconciliationRequest(request));
  // Who is not told that it went well may also begin anew instead of sending the same again.
  if (news === 'unconfirmed') return compareWithStatement(life, walletName);
  if (news === 'refused') return;
  if (!news.refreshFailed) belief.shown = difference !== 0;
  const adjustments = server
    .stored('transactions', account)
    .filter((entry) => isAdjustment(entry) && !entry.deletedAt && entry.accountId === wallet.id);
  assert.equal(total(adjustments), fees, `The adjustments of ${wallet.name} are not what the bank has more`);
}

/** Sends one again of which nobody knows whether it was booked. */
export const reconcileAgain: Idea = async (life) => {
  const { account, app, desk, random } = life;
  const rows = await desk.journal.list(account.id);
  await app.allDrawn();
  if (rows.length === 0 || app.now.sync.pendingCount > 0) return;
  const { payload, id } = pick(random, rows);
  await sendStatement(life, payload, id);
};

/** Now and then the phone's battery is empty before all is written down. */
async function sendStatement(life: Life, payload: string, savedId?: string): Promise<ReconciliationOutcome> {
  const { server, account, session, app, desk, random, beliefs } = life;
  const { accounts, transactions } = app.now;
  const batteryIsLow = random() < 0.3;
  if (batteryIsLow) {
    await rest(life);
    await stopAfter(between(random, 0, 12));
  }
  const request = decodeReconciliationRequest(payload)!;
  const belief = beliefs.get(request.reason)!;
  // Sent once more, it may be booked after all.
  belief.shown = null;
  let news = 'unconfirmed' as ReconciliationOutcome;
  const sender = {
    owner: account.id,
    apply: (id: string, given: ReconciliationRequest) => desk.applyOnServer(session, id, given),
    loadLists: (options?: RefreshOptions) => desk.reloadLists([transactions, accounts], options),
    isOpen: () => true,
    onResult: (told: ReconciliationOutcome) => {
      news = told;
    },
  };
  await desk.sendReconciliation(sender, payload, savedId);
  if (batteryIsLow) {
    await startAnew(life);
    news = 'unconfirmed';
  } else if (news === 'unconfirmed') {
    const waiting = await desk.journal.list(account.id);
    assert(
      waiting.some((row) => row.payload === payload),
      'Nothing is left to send again',
    );
  }

  if (news === 'refused') {
    const named = [request.accountId, ...request.selectedTransactionIds];
    const archived = storedRecords(server, account).filter(({ deletedAt }) => deletedAt);
    assert(
      archived.some(({ id }) => named.includes(id)),
      `${request.reason} was refused for nothing`,
    );
    Object.assign(belief, { shown: false, times: 0 });
  }
  if (typeof news !== 'string') belief.times = news.difference === 0 ? 0 : 1;
  if (typeof news === 'string' || news.refreshFailed) {
    // Each new tick makes a new version of its entry, which this phone has yet to hear of.
    for (const entry of server.stored('transactions', account)) {
      const ticked = [entry.accountId, entry.destinationAccountId].includes(request.accountId);
      if (ticked && beliefs.has(nameOf(entry))) beliefs.get(nameOf(entry))!.touchedElsewhere = true;
    }
  }
  return news;
}
