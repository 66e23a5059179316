import type { FinanceExportData } from '@/src/ledger/financeExport';

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Whether a value has the form of an account's exported data. */
export function isFinancePayload(value: unknown): value is FinanceExportData {
  if (!isObject(value)) return false;
  const { version, name, onboarded, hideBalance, preferences, customCategories, closedMonths } = value;
  const isListOf = (list: string, isRecord: (record: Record<string, unknown>) => boolean) => {
    const records = value[list];
    return (
      Array.isArray(records) &&
      records.every((record) => isObject(record) && typeof record.id === 'string' && isRecord(record))
    );
  };
  const areTexts = (...values: unknown[]) => values.every((text) => typeof text === 'string');
  return (
    (version === 1 || version === 2) &&
    areTexts(name) &&
    typeof onboarded === 'boolean' &&
    typeof hideBalance === 'boolean' &&
    isListOf('wallets', (wallet) => areTexts(wallet.name) && Number.isSafeInteger(wallet.openingBalance)) &&
    isListOf(
      'entries',
      ({ title, amount, type, walletId, category, date, parts, reconciledWalletIds }) =>
        areTexts(title, walletId, category, date) &&
        Number.isSafeInteger(amount) &&
        ['expense', 'income', 'transfer'].includes(type as string) &&
        Array.isArray(parts) &&
        Array.isArray(reconciledWalletIds),
    ) &&
    ['budgets', 'bills', 'keepsakes', 'subscriptions'].every((list) => isListOf(list, () => true)) &&
    Array.isArray(closedMonths) &&
    Array.isArray(customCategories) &&
    areTexts(...customCategories) &&
    isObject(preferences)
  );
}
