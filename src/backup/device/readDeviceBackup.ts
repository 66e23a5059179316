import { emptyGuestFinance, type GuestFinance } from '@/src/ledger/guestFinance';
import { isCurrency } from '@/src/ledger/recordChecks';
import type { Profile } from '@/src/ledger/records';
import { checkRecords, checkShape, type GuestBackupPayload } from './validateGuestBackup';

/**
 * Checks a backup that the app itself has made. Device-only mode removes a record at once, and leaves what named it as it
 * was: such traces are no fault. Gives the file's own records, without the receipts of entries that are gone.
 */
export function readOwnBackup(opened: unknown): GuestBackupPayload {
  checkShape(opened);
  const { finance, receipts } = opened;
  const entries = new Set(finance.transactions.map(({ id }) => id));
  const payload = {
    ...opened,
    finance: { ...finance, profile: soundProfile(finance.profile) },
    receipts: receipts.filter((receipt) => entries.has(String(receipt?.transactionId))),
  };
  checkRecords({ ...payload, finance: asIfNothingWasRemoved(payload.finance) });
  return payload;
}

function asIfNothingWasRemoved(finance: GuestFinance): GuestFinance {
  const { accounts, categories, transactions, subscriptions, budgets, splits } = finance;
  const entries = new Set(transactions.map(({ id }) => id));
  const currencies = new Map(accounts.map(({ id, currencyCode }) => [id, currencyCode]));
  const shares = Object.entries(splits).filter(([id]) => entries.has(id));
  const namedWallets = [
    ...transactions.flatMap(({ accountId, destinationAccountId }) => [accountId, destinationAccountId]),
    ...subscriptions.map(({ walletId }) => walletId),
  ];
  const namedCategories = [
    ...shares.flatMap(([, list]) => (Array.isArray(list) ? list.map((share) => share?.categoryId) : [])),
    ...[...subscriptions, ...budgets].map(({ categoryId }) => categoryId),
  ];
  const wallet = { name: '', openingBalance: 0, currencyCode: 'VND' };
  return {
    ...finance,
    accounts: withMissing(accounts, namedWallets, wallet),
    categories: withMissing(categories, namedCategories, {}),
    splits: Object.fromEntries(shares),
    // A wallet may have taken another currency since: one side of such a transfer is as good as an expense.
    transactions: transactions.map((entry) => {
      const { kind, accountId, destinationAccountId: destination } = entry;
      const isBetween = kind === 'transfer' && typeof destination === 'string' && destination !== accountId;
      const isOneMoney = currencies.get(accountId) === currencies.get(destination ?? '');
      return isBetween && !isOneMoney ? { ...entry, kind: 'expense', destinationAccountId: null } : entry;
    }),
  };
}

function withMissing<Item extends { id: string }>(
  records: Item[],
  named: unknown[],
  standIn: Partial<Item>,
): Item[] {
  const known = new Set<unknown>(records.map(({ id }) => id));
  const missing = new Set(named.filter((id) => typeof id === 'string' && id !== '' && !known.has(id)));
  return [...records, ...[...missing].map((id) => ({ ...standIn, id }) as Item)];
}

/** The app can't be drawn for somebody without a name, or with a currency that is none. */
function soundProfile(profile: Profile): Profile {
  const blank = emptyGuestFinance().profile;
  const isSound = (field: keyof Profile) => {
    if (field === 'avatarUrl') return profile.avatarUrl === null || typeof profile.avatarUrl === 'string';
    if (field === 'currencyCode') return isCurrency(profile.currencyCode);
    return typeof profile[field] === typeof blank[field];
  };
  const mended = Object.entries(blank).filter(([field]) => !isSound(field as keyof Profile));
  return { ...profile, ...Object.fromEntries(mended) };
}
