import type { Category, Transaction } from '@/src/ledger/records';
import { dayLength } from '@/src/ledger/zoneDays';
import type { CloudReceipt } from '@/src/receipts/library/cloudReceipt';

export const uncategorized = 'Cần phân loại';
export const duplicate = 'Nghi trùng · kiểm tra trước khi lưu trữ';

export interface InboxEntry {
  item: Transaction;
  reason: typeof uncategorized | typeof duplicate;
  /** What it looks like a duplicate of. */
  partner?: Transaction;
}

const plain = (text: string) => text.trim().toLowerCase();

/** Categories that say nothing about what is in them. */
export const catchAllIds = (categories: Category[]): Set<string> =>
  new Set(categories.filter(({ name }) => plain(name) === 'khác').map(({ id }) => id));

/** The receipts whose reading somebody still has to look at. */
export const selectReceiptReviews = (receipts: CloudReceipt[]): CloudReceipt[] =>
  receipts.filter(
    ({ status, reviewRequired }) =>
      status !== 'processing' && (reviewRequired || status === 'review_required'),
  );

/** The income and expenses that have no real category, or look as if they were recorded twice. */
export function selectReviewInbox(
  transactions: Transaction[],
  otherCategoryIds: ReadonlySet<string>,
): InboxEntry[] {
  const entries = transactions.filter(({ kind }) => kind === 'income' || kind === 'expense');
  const partners = findPartners(entries);
  return entries.flatMap((item): InboxEntry[] => {
    if (!item.categoryId || otherCategoryIds.has(item.categoryId)) return [{ item, reason: uncategorized }];
    const partner = partners.get(item);
    return partner ? [{ item, reason: duplicate, partner }] : [];
  });
}

/** For each entry that has one: an entry of the same wallet, kind, amount and title, less than a day away. */
function findPartners(entries: Transaction[]): Map<Transaction, Transaction> {
  const alike = new Map<string, { item: Transaction; time: number }[]>();
  for (const item of entries) {
    const time = Date.parse(item.occurredAt);
    if (Number.isNaN(time)) continue;
    const key = `${item.accountId} ${item.kind} ${item.amount} ${plain(item.title)}`;
    const group = alike.get(key);
    if (group) group.push({ item, time });
    else alike.set(key, [{ item, time }]);
  }
  const partners = new Map<Transaction, Transaction>();
  for (const group of alike.values()) {
    group.sort((one, other) => one.time - other.time);
    for (const [index, later] of group.entries()) {
      const earlier = group[index - 1];
      if (!earlier || later.time - earlier.time >= dayLength) continue;
      partners.set(later.item, earlier.item);
      if (!partners.has(earlier.item)) partners.set(earlier.item, later.item);
    }
  }
  return partners;
}
