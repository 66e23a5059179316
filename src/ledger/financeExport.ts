/* All data of a user account, as exported by the server. */

export interface FinanceExport {
  format: 'tandry-export-v1';
  schemaVersion: 1;
  exportedAt: string;
  /** Increases with each change to the account's data. */
  revision: number;
  data: FinanceExportData;
}

export interface FinanceExportData {
  version: 1 | 2;
  name: string;
  onboarded: boolean;
  hideBalance: boolean;
  wallets: LegacyWallet[];
  entries: LegacyEntry[];
  budgets: LegacyBudget[];
  bills: LegacyBill[];
  keepsakes: LegacyKeepsake[];
  subscriptions: LegacySubscription[];
  closedMonths: LegacyClosedMonth[];
  customCategories: string[];
  preferences: LegacyPreferences;
}

export interface LegacyWallet {
  id: string;
  name: string;
  openingBalance: number;
  /** The currency of the wallet. If it is missing, the currency from `preferences` is used. */
  currencyCode?: string;
  /** True if the wallet is archived. */
  archived?: boolean;
}

export interface LegacyEntry {
  id: string;
  title: string;
  amount: number;
  type: 'expense' | 'income' | 'transfer';
  walletId: string;
  destinationId?: string | null;
  /** The name of the category, not its id. */
  category: string;
  date: string;
  note: string;
  refundOf?: string | null;
  reconciled: boolean;
  reconciledWalletIds: string[];
  parts: LegacyEntryPart[];
  receiptPath?: string | null;
}

export interface LegacyEntryPart {
  category: string;
  amount: number;
}

export interface LegacyBudget {
  id: string;
  category: string;
  limit: number;
  alertPercent: number;
  /** Budget limits that apply to one month only. The keys are months such as "2026-3" or "2026-03". */
  monthLimits: Record<string, number>;
}

export interface LegacyBill {
  id: string;
  title: string;
  amount: number;
  dueDate: string;
  paidEntryId?: string | null;
}

export interface LegacyKeepsake {
  id: string;
  title: string;
  amount: number;
  date: string;
  note: string;
  category: string;
  warrantyUntil: string | null;
  returnUntil: string | null;
  photoPath?: string | null;
}

export interface LegacySubscription {
  id: string;
  name: string;
  amount: number;
  cycleMonths: number;
  nextDate: string;
  active: boolean;
  note: string;
  alertDays: number;
}

export interface LegacyClosedMonth {
  /** The month as text, such as "2026-3" or "2026-03". */
  month: string;
  closedAt: string;
  income: number;
  expense: number;
  note: string;
}

export interface LegacyPreferences {
  /** The currency code. If it is missing, the currency is VND. */
  currency?: string | null;
  themeMode?: string | null;
  languageMode?: string | null;
  colorSchemeId?: string | null;
}

/** The number of records of each type in an import file. */
export interface FinanceImportSummary {
  valid: boolean;
  wallets: number;
  entries: number;
  budgets: number;
  bills: number;
  keepsakes: number;
  subscriptions: number;
}

export function countRecords(
  data: Record<Exclude<keyof FinanceImportSummary, 'valid'>, unknown[]>,
): FinanceImportSummary {
  return {
    valid: true,
    wallets: data.wallets.length,
    entries: data.entries.length,
    budgets: data.budgets.length,
    bills: data.bills.length,
    keepsakes: data.keepsakes.length,
    subscriptions: data.subscriptions.length,
  };
}
