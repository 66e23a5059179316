import { emptyGuestFinance, type GuestFinance } from '@/src/ledger/guestFinance';
import { isCurrency } from '@/src/ledger/recordChecks';
import type { Profile } from '@/src/ledger/records';
import { checkBackupRecords, checkBackupShape, type GuestBackupPayload } from './validateGuestBackup';

/** Checks a backup that was created without an account. Repairs an invalid profile. */
export function readDeviceBackup(decryptedPayload: unknown): GuestBackupPayload {
  checkBackupShape(decryptedPayload);
  const { finance, receipts } = decryptedPayload;
  const transactionIds = new Set(finance.transactions.map(({ id }) => id));
  const payload = {
    ...decryptedPayload,
    finance: { ...finance, profile: repairProfile(finance.profile) },
    receipts: receipts.filter((receipt) => transactionIds.has(String(receipt?.transactionId))),
  };
  checkBackupRecords({ ...payload, finance: addPlaceholderRecords(payload.finance) });
  return payload;
}

function addPlaceholderRecords(finance: GuestFinance): GuestFinance {
  const { accounts, categories, transactions, subscriptions, budgets, splits } = finance;
  const transactionIds = new Set(transactions.map(({ id }) => id));
  const currencyByWalletId = new Map(accounts.map(({ id, currencyCode }) => [id, currencyCode]));
  const existingSplits = Object.entries(splits).filter(([id]) => transactionIds.has(id));
  const referencedWalletIds = [
    ...transactions.flatMap(({ accountId, destinationAccountId }) => [accountId, destinationAccountId]),
    ...subscriptions.map(({ walletId }) => walletId),
  ];
  const referencedCategoryIds = [
    ...existingSplits.flatMap(([, splitList]) =>
      Array.isArray(splitList) ? splitList.map((split) => split?.categoryId) : [],
    ),
    ...[...subscriptions, ...budgets].map(({ categoryId }) => categoryId),
  ];
  const placeholderWallet = { name: '', openingBalance: 0, currencyCode: 'VND' };
  return {
    ...finance,
    accounts: addMissingRecords(accounts, referencedWalletIds, placeholderWallet),
    categories: addMissingRecords(categories, referencedCategoryIds, {}),
    splits: Object.fromEntries(existingSplits),
    // The currency of a wallet may have changed after a transfer.
    transactions: transactions.map((transaction) => {
      const { kind, accountId, destinationAccountId: destination } = transaction;
      const isTransferBetweenWallets =
        kind === 'transfer' && typeof destination === 'string' && destination !== accountId;
      const hasSameCurrency = currencyByWalletId.get(accountId) === currencyByWalletId.get(destination ?? '');
      return isTransferBetweenWallets && !hasSameCurrency
        ? { ...transaction, kind: 'expense', destinationAccountId: null }
        : transaction;
    }),
  };
}

function addMissingRecords<Item extends { id: string }>(
  records: Item[],
  referencedIds: unknown[],
  placeholder: Partial<Item>,
): Item[] {
  const existingIds = new Set<unknown>(records.map(({ id }) => id));
  const missingIds = new Set(
    referencedIds.filter((id) => typeof id === 'string' && id !== '' && !existingIds.has(id)),
  );
  return [...records, ...[...missingIds].map((id) => ({ ...placeholder, id }) as Item)];
}

/** Replaces invalid fields of the profile with default values. */
function repairProfile(profile: Profile): Profile {
  const defaultProfile = emptyGuestFinance().profile;
  const isValidField = (field: keyof Profile) => {
    if (field === 'avatarUrl') return profile.avatarUrl === null || typeof profile.avatarUrl === 'string';
    if (field === 'currencyCode') return isCurrency(profile.currencyCode);
    return typeof profile[field] === typeof defaultProfile[field];
  };
  const repairedFields = Object.entries(defaultProfile).filter(
    ([field]) => !isValidField(field as keyof Profile),
  );
  return { ...profile, ...Object.fromEntries(repairedFields) };
}
