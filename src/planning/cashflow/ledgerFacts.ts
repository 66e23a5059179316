import { assertValid } from '@/src/ledger/documentChecks';
import { isMoney } from '@/src/ledger/money';
import { instantTime, isCurrency } from '@/src/ledger/recordChecks';
import {
  isKind,
  type LedgerConfirmation,
  type LedgerEntry,
  type LedgerSnapshot,
  type LedgerWallet,
  mostEntries,
} from './ledgerSnapshot';

/** Who says that a transaction is right, and since when. */
interface Confirmation extends Omit<LedgerConfirmation, 'source'> {
  source: LedgerConfirmation['source'] | 'manual' | 'reviewed-receipt';
}

export interface LedgerFactsInput extends Omit<LedgerSnapshot, 'confirmations'> {
  confirmations: Confirmation[];
  currency: string;
  selectedAccountIds: readonly string[];
  /** Transactions with changes that the server has not got. */
  pendingTransactionIds: readonly string[];
}

type Doubt = 'edited-after-origin' | 'unknown-wallet' | 'pending' | 'unconfirmed';

export interface LedgerFacts {
  /** Incomplete as soon as anything was excluded. */
  quality: 'ready' | 'incomplete';
  /** Of all selected wallets together, at `asOf`. */
  balance: number;
  currency: string;
  asOf: string;
  selectedAccountIds: string[];
  includedTransactionIds: string[];
  /** A wallet goes by "wallet:" and its id. */
  excluded: { id: string; reason: Doubt }[];
  provenance: Confirmation[];
  limitations: string[];
}

const limitations = [
  'Only supplied confirmed records are included; missing records remain unknown.',
  'Historical versions cannot be reconstructed from records edited after the origin.',
];

const sources: readonly unknown[] = ['manual', 'reviewed-receipt', 'cloud-verified'];

const timeOf = (instant: string) => instantTime(instant, 'Invalid fact timestamp');

function money(value: number): number {
  assertValid(isMoney(value), 'Invalid ledger fact amount');
  return value;
}

/** The balance that confirmed records give the selected wallets, and which records could not be counted. */
export function buildLedgerFacts(input: LedgerFactsInput): LedgerFacts {
  const { asOf, currency, selectedAccountIds, entries, pendingTransactionIds } = input;
  const origin = timeOf(asOf);
  const selected = new Set(selectedAccountIds);
  assertValid(
    isCurrency(currency) &&
      selected.size > 0 &&
      selected.size === selectedAccountIds.length &&
      selected.size <= 1000 &&
      entries.length <= mostEntries,
    'Invalid ledger scope',
  );
  const wallets = walletsById(input.wallets);
  const excluded: LedgerFacts['excluded'] = [];
  let balance = 0;

  for (const id of selectedAccountIds) {
    const wallet = wallets.get(id);
    assertValid(
      wallet?.currencyCode === currency && !wallet.archived,
      'Selected wallet is unavailable or uses another currency',
    );
    const opening = money(wallet.openingBalance);
    if (isAfter(wallet.updatedAt, origin) || isAfter(wallet.deletedAt, origin)) {
      excluded.push({ id: `wallet:${id}`, reason: 'edited-after-origin' });
    } else {
      assertValid(!wallet.deletedAt, 'Selected wallet is deleted');
      balance = money(balance + opening);
    }
  }

  const confirmations = confirmationsById(input.confirmations);
  const pending = new Set(pendingTransactionIds);
  const known = new Set<string>();
  const provenance: Confirmation[] = [];
  for (const entry of entries) {
    const { id, kind, amount, accountId, destinationAccountId } = entry;
    checkEntry(entry, known);
    const updated = timeOf(entry.updatedAt);
    const deleted = entry.deletedAt ? timeOf(entry.deletedAt) : null;
    if (timeOf(entry.occurredAt) > origin || (deleted !== null && deleted <= origin)) continue;

    const isTransfer = kind === 'transfer';
    assertValid(!isTransfer || accountId !== destinationAccountId, 'Transfer wallets must differ');
    const source = wallets.get(accountId);
    const destination = destinationAccountId ? wallets.get(destinationAccountId) : undefined;
    if (!source || (isTransfer && !destination)) {
      excluded.push({ id, reason: 'unknown-wallet' });
      continue;
    }
    const holdsSource = selected.has(accountId);
    const holdsDestination = destinationAccountId !== null && selected.has(destinationAccountId);
    if (!holdsSource && !holdsDestination) continue;
    assertValid(
      !isTransfer || source.currencyCode === destination?.currencyCode,
      'Cross-currency transfer requires conversion facts',
    );
    assertValid(isTransfer || !destinationAccountId, 'Only transfers have a destination wallet');

    const confirmation = confirmations.get(id);
    if (updated > origin || deleted !== null) excluded.push({ id, reason: 'edited-after-origin' });
    else if (pending.has(id)) excluded.push({ id, reason: 'pending' });
    else if (!confirmation || isAfter(confirmation.confirmedAt, origin)) {
      excluded.push({ id, reason: 'unconfirmed' });
    } else {
      const comesIn = kind === 'income' || kind === 'refund';
      if (holdsSource) balance = money(balance + (comesIn ? amount : -amount));
      if (holdsDestination) balance = money(balance + amount);
      provenance.push(confirmation);
    }
  }

  return {
    quality: excluded.length === 0 ? 'ready' : 'incomplete',
    balance,
    currency,
    asOf,
    selectedAccountIds: [...selected],
    includedTransactionIds: provenance.map(({ transactionId }) => transactionId),
    excluded,
    provenance,
    limitations,
  };
}

const isAfter = (instant: string | null, origin: number) => instant !== null && timeOf(instant) > origin;

function walletsById(wallets: LedgerWallet[]): Map<string, LedgerWallet> {
  const byId = new Map<string, LedgerWallet>();
  for (const wallet of wallets) {
    assertValid(
      wallet.id && !byId.has(wallet.id) && isCurrency(wallet.currencyCode),
      'Invalid ledger wallet',
    );
    byId.set(wallet.id, wallet);
  }
  return byId;
}

function confirmationsById(confirmations: Confirmation[]): Map<string, Confirmation> {
  const byId = new Map<string, Confirmation>();
  for (const { transactionId, source, confirmedAt } of confirmations) {
    timeOf(confirmedAt);
    assertValid(
      transactionId && !byId.has(transactionId) && sources.includes(source),
      'Invalid ledger confirmation',
    );
    byId.set(transactionId, { transactionId, source, confirmedAt });
  }
  return byId;
}

function checkEntry({ id, amount, kind }: LedgerEntry, known: Set<string>): void {
  assertValid(id && !known.has(id), 'Invalid ledger entry');
  known.add(id);
  assertValid(money(amount) > 0 && isKind(kind), 'Invalid ledger entry');
}

/** By snapshot, then by selection. Screens ask for the same facts at every drawing, and there may be 100,000 entries. */
const knownFacts = new WeakMap<LedgerSnapshot, Map<string, LedgerFacts>>();

/** The facts that a forecast may start from: complete, and with nothing of the person's still on its way. */
export function ledgerOpening(
  snapshot: LedgerSnapshot,
  selectedAccountIds: readonly string[],
  currency: string,
  pendingCount: number,
): LedgerFacts {
  assertValid(pendingCount === 0, 'Pending changes must sync first');
  const known = knownFacts.get(snapshot) ?? new Map<string, LedgerFacts>();
  const selection = JSON.stringify([currency, selectedAccountIds]);
  const facts =
    known.get(selection) ??
    buildLedgerFacts({ ...snapshot, currency, selectedAccountIds, pendingTransactionIds: [] });
  knownFacts.set(snapshot, known.set(selection, facts));
  assertValid(facts.quality === 'ready', 'Ledger facts are incomplete');
  return facts;
}
