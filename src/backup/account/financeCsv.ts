import type { FinanceExportData, LegacyEntry } from '@/src/ledger/financeExport';

/** By the names of the columns. People have tables that count on them. */
const columns: Record<string, (entry: LegacyEntry) => unknown> = {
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

/** Without its mark at the front, spreadsheets take the text for another alphabet. */
const byteOrderMark = '\uFEFF';

/** The transactions as a table for spreadsheets. */
export function financeCsv({ entries }: Pick<FinanceExportData, 'entries'>): string {
  const rows = entries.map((entry) => Object.values(columns).map((cell) => cell(entry)));
  const table = [Object.keys(columns), ...rows];
  return byteOrderMark + table.map((row) => row.map(escapeCsv).join(',')).join('\r\n');
}

export function escapeCsv(value: unknown): string {
  const text = String(value ?? '');
  // A spreadsheet would run it as a formula.
  const harmless = /^\s*[=+@\t\r-]/.test(text) ? `'${text}` : text;
  return `"${harmless.replaceAll('"', '""')}"`;
}
