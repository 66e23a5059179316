import type { FinanceExportData } from '@/src/ledger/financeExport';

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Returns true if the value looks like the exported data of an account. */
export function isFinancePayload(value: unknown): value is FinanceExportData {
  if (!isObject(value)) return false;
  const { version, name, onboarded, hideBalance, preferences, customCategories, closedMonths } = value;
  const isRecordList = (listName: string, isRecord: (record: Record<string, unknown>) => boolean) => {
    const records = value[listName];
    return (
      Array.isArray(records) &&
      records.every((record) => isObject(record) && typeof record.id === 'string' && isRecord(record))
    );
  };
  const areStrings = (...values: unknown[]) => values.every((text) => typeof text === 'string');
  return (
    (version === 1 || version === 2) &&
    areStrings(name) &&
    typeof onboarded === 'boolean' &&
    typeof hideBalance === 'boolean' &&
    isRecordList(
      'wallets',
      (wallet) => areStrings(wallet.name) && Number.isSafeInteger(wallet.openingBalance),
    ) &&
    isRecordList(
      'entries',
      ({ title, amount, type, walletId, category, date, parts, reconciledWalletIds }) =>
        areStrings(title, walletId, category, date) &&
        Number.isSafeInteger(amount) &&
        ['expense', 'income', 'transfer'].includes(type as string) &&
        Array.isArray(parts) &&
        Array.isArray(reconciledWalletIds),
    ) &&
    ['budgets', 'bills', 'keepsakes', 'subscriptions'].every((list) => isRecordList(list, () => true)) &&
    Array.isArray(closedMonths) &&
    Array.isArray(customCategories) &&
    areStrings(...customCategories) &&
    isObject(preferences)
  );
}
