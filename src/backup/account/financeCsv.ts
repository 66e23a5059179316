import type { FinanceExportData, LegacyEntry } from '@/src/ledger/financeExport';

/** The columns of the CSV file. Don't rename them, because users' spreadsheets depend on the names. */
const csvColumns: Record<string, (entry: LegacyEntry) => unknown> = {
  id: ({ id }) => id,
  date: ({ date }) => date,
  type: ({ refundOf, type }) => (refundOf ? 'refund' : type),
  title: ({ title }) => title,
  amount_vnd: ({ amount }) => amount,
  wallet_id: ({ walletId }) => walletId,
  category: ({ category }) => category,
  note: ({ note }) => note,
  refund_of: ({ refundOf }) => refundOf,
};

/** Spreadsheet programs need this character to show Vietnamese letters correctly. */
const byteOrderMark = '\uFEFF';

/** Returns the transactions as CSV text. */
export function financeCsv({ entries }: Pick<FinanceExportData, 'entries'>): string {
  const transactionRows = entries.map((entry) =>
    Object.values(csvColumns).map((getValue) => getValue(entry)),
  );
  const csvRows = [Object.keys(csvColumns), ...transactionRows];
  return byteOrderMark + csvRows.map((row) => row.map(escapeCsv).join(',')).join('\r\n');
}

export function escapeCsv(value: unknown): string {
  const text = String(value ?? '');
  // The apostrophe prevents spreadsheet programs from running the text as a formula.
  const escapedText = /^\s*[=+@\t\r-]/.test(text) ? `'${text}` : text;
  return `"${escapedText.replaceAll('"', '""')}"`;
}
