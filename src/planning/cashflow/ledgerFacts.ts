import { assertValid } from '@/src/ledger/documentChecks';
import { isMoney } from '@/src/ledger/money';
import { isCurrency, parseInstant } from '@/src/ledger/recordChecks';
import {
  isTransactionKind,
  type LedgerConfirmation,
  type LedgerEntry,
  type LedgerSnapshot,
  type LedgerWallet,
  maxTransactions,
} from './ledgerSnapshot';

/** Says how and when a transaction was confirmed. */
interface Confirmation extends Omit<LedgerConfirmation, 'source'> {
  source: LedgerConfirmation['source'] | 'manual' | 'reviewed-receipt';
}

export interface LedgerFactsInput extends Omit<LedgerSnapshot, 'confirmations'> {
  confirmations: Confirmation[];
  currency: string;
  selectedAccountIds: readonly string[];
  /** The ids of transactions with unsent changes. */
  pendingTransactionIds: readonly string[];
}

type ExclusionReason = 'edited-after-origin' | 'unknown-wallet' | 'pending' | 'unconfirmed';

export interface LedgerFacts {
  /** "incomplete" if the balance doesn't include all records. */
  quality: 'ready' | 'incomplete';
  /** The total balance of the selected wallets. */
  balance: number;
  currency: string;
  asOf: string;
  selectedAccountIds: string[];
  includedTransactionIds: string[];
  /** The records that the balance doesn't include, and the reasons. */
  excluded: { id: string; reason: ExclusionReason }[];
  provenance: Confirmation[];
  limitations: string[];
}

const limitations = [
  'Only supplied confirmed records are included; missing records remain unknown.',
  'Historical versions cannot be reconstructed from records edited after the origin.',
];

const allowedConfirmationSources: readonly unknown[] = ['manual', 'reviewed-receipt', 'cloud-verified'];

const parseTime = (instant: string) => parseInstant(instant, 'Invalid fact timestamp');

function checkMoneyAmount(value: number): number {
  assertValid(isMoney(value), 'Invalid ledger fact amount');
  return value;
}

/** Calculates the balance of the selected wallets from confirmed records. */
export function buildLedgerFacts(input: LedgerFactsInput): LedgerFacts {
  const { asOf, currency, selectedAccountIds, entries, pendingTransactionIds } = input;
  const snapshotTime = parseTime(asOf);
  const selectedWalletIds = new Set(selectedAccountIds);
  assertValid(
    isCurrency(currency) &&
      selectedWalletIds.size > 0 &&
      selectedWalletIds.size === selectedAccountIds.length &&
      selectedWalletIds.size <= 1000 &&
      entries.length <= maxTransactions,
    'Invalid ledger scope',
  );
  const wallets = mapWalletsById(input.wallets);
  const excluded: LedgerFacts['excluded'] = [];
  let balance = 0;

  for (const id of selectedAccountIds) {
    const wallet = wallets.get(id);
    assertValid(
      wallet?.currencyCode === currency && !wallet.archived,
      'Selected wallet is unavailable or uses another currency',
    );
    const openingBalance = checkMoneyAmount(wallet.openingBalance);
    if (isAfterSnapshot(wallet.updatedAt, snapshotTime) || isAfterSnapshot(wallet.deletedAt, snapshotTime)) {
      excluded.push({ id: `wallet:${id}`, reason: 'edited-after-origin' });
    } else {
      assertValid(!wallet.deletedAt, 'Selected wallet is deleted');
      balance = checkMoneyAmount(balance + openingBalance);
    }
  }

  const confirmations = mapConfirmationsById(input.confirmations);
  const pendingIds = new Set(pendingTransactionIds);
  const seenIds = new Set<string>();
  const provenance: Confirmation[] = [];
  for (const entry of entries) {
    const { id, kind, amount, accountId, destinationAccountId } = entry;
    checkEntry(entry, seenIds);
    const updatedTime = parseTime(entry.updatedAt);
    const deletedTime = entry.deletedAt ? parseTime(entry.deletedAt) : null;
    if (parseTime(entry.occurredAt) > snapshotTime || (deletedTime !== null && deletedTime <= snapshotTime))
      continue;

    const isTransfer = kind === 'transfer';
    assertValid(!isTransfer || accountId !== destinationAccountId, 'Transfer wallets must differ');
    const sourceWallet = wallets.get(accountId);
    const destinationWallet = destinationAccountId ? wallets.get(destinationAccountId) : undefined;
    if (!sourceWallet || (isTransfer && !destinationWallet)) {
      excluded.push({ id, reason: 'unknown-wallet' });
      continue;
    }
    const isSourceSelected = selectedWalletIds.has(accountId);
    const isDestinationSelected =
      destinationAccountId !== null && selectedWalletIds.has(destinationAccountId);
    if (!isSourceSelected && !isDestinationSelected) continue;
    assertValid(
      !isTransfer || sourceWallet.currencyCode === destinationWallet?.currencyCode,
      'Cross-currency transfer requires conversion facts',
    );
    assertValid(isTransfer || !destinationAccountId, 'Only transfers have a destination wallet');

    const confirmation = confirmations.get(id);
    if (updatedTime > snapshotTime || deletedTime !== null)
      excluded.push({ id, reason: 'edited-after-origin' });
    else if (pendingIds.has(id)) excluded.push({ id, reason: 'pending' });
    else if (!confirmation || isAfterSnapshot(confirmation.confirmedAt, snapshotTime)) {
      excluded.push({ id, reason: 'unconfirmed' });
    } else {
      const isIncoming = kind === 'income' || kind === 'refund';
      if (isSourceSelected) balance = checkMoneyAmount(balance + (isIncoming ? amount : -amount));
      if (isDestinationSelected) balance = checkMoneyAmount(balance + amount);
      provenance.push(confirmation);
    }
  }

  return {
    quality: excluded.length === 0 ? 'ready' : 'incomplete',
    balance,
    currency,
    asOf,
    selectedAccountIds: [...selectedWalletIds],
    includedTransactionIds: provenance.map(({ transactionId }) => transactionId),
    excluded,
    provenance,
    limitations,
  };
}

const isAfterSnapshot = (instant: string | null, snapshotTime: number) =>
  instant !== null && parseTime(instant) > snapshotTime;

function mapWalletsById(wallets: LedgerWallet[]): Map<string, LedgerWallet> {
  const walletsById = new Map<string, LedgerWallet>();
  for (const wallet of wallets) {
    assertValid(
      wallet.id && !walletsById.has(wallet.id) && isCurrency(wallet.currencyCode),
      'Invalid ledger wallet',
    );
    walletsById.set(wallet.id, wallet);
  }
  return walletsById;
}

function mapConfirmationsById(confirmations: Confirmation[]): Map<string, Confirmation> {
  const walletsById = new Map<string, Confirmation>();
  for (const { transactionId, source, confirmedAt } of confirmations) {
    parseTime(confirmedAt);
    assertValid(
      transactionId && !walletsById.has(transactionId) && allowedConfirmationSources.includes(source),
      'Invalid ledger confirmation',
    );
    walletsById.set(transactionId, { transactionId, source, confirmedAt });
  }
  return walletsById;
}

function checkEntry({ id, amount, kind }: LedgerEntry, seenIds: Set<string>): void {
  assertValid(id && !seenIds.has(id), 'Invalid ledger entry');
  seenIds.add(id);
  assertValid(checkMoneyAmount(amount) > 0 && isTransactionKind(kind), 'Invalid ledger entry');
}

/** Saves the results, because the calculation is slow for many transactions. */
const ledgerFactsCache = new WeakMap<LedgerSnapshot, Map<string, LedgerFacts>>();

/** Returns the verified balance of the selected wallets. Throws if it is incomplete. */
export function ledgerOpening(
  snapshot: LedgerSnapshot,
  selectedAccountIds: readonly string[],
  currency: string,
  pendingCount: number,
): LedgerFacts {
  assertValid(pendingCount === 0, 'Pending changes must sync first');
  const factsBySelection = ledgerFactsCache.get(snapshot) ?? new Map<string, LedgerFacts>();
  const selectionKey = JSON.stringify([currency, selectedAccountIds]);
  const ledgerFacts =
    factsBySelection.get(selectionKey) ??
    buildLedgerFacts({ ...snapshot, currency, selectedAccountIds, pendingTransactionIds: [] });
  ledgerFactsCache.set(snapshot, factsBySelection.set(selectionKey, ledgerFacts));
  assertValid(ledgerFacts.quality === 'ready', 'Ledger facts are incomplete');
  return ledgerFacts;
}
