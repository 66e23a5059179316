import type { StoredReceiptLineItem } from '../parser/receiptTypes';

const mostItems = 100;
const longestItemName = 200;

/** What the store can hold of a receipt's items. Whoever fills a draft fits the items to it, or they are gone. */
export function parseLineItems(json: string): StoredReceiptLineItem[] {
  let items: unknown;
  try {
    items = JSON.parse(json);
  } catch {}
  if (!Array.isArray(items) || items.length > mostItems) return [];
  return items.flatMap((item: Partial<Record<keyof StoredReceiptLineItem, unknown>> | null) => {
    const { name, quantity, total, unitPrice, confidence } = item ?? {};
    const isSound =
      typeof name === 'string' &&
      name.length >= 1 &&
      name.length <= longestItemName &&
      typeof quantity === 'number' &&
      quantity > 0 &&
      isWhole(total) &&
      total > 0 &&
      (unitPrice == null || isWhole(unitPrice)) &&
      (confidence == null || (typeof confidence === 'number' && confidence >= 0 && confidence <= 1));
    if (!isSound) return [];
    return [
      {
        name,
        quantity,
        total,
        ...(unitPrice != null && { unitPrice }),
        ...(confidence != null && { confidence }),
      },
    ];
  });
}

const isWhole = (value: unknown): value is number => Number.isSafeInteger(value) && (value as number) >= 0;

/** Fits items as they were read and edited to what the store holds: a VAT invoice prints fractions of a dong. */
export function storableLineItems(items: StoredReceiptLineItem[]): StoredReceiptLineItem[] {
  return items.slice(0, mostItems).map(({ name, unitPrice, total, ...item }) => ({
    ...item,
    // Half of a letter that takes two units is none.
    name: name.slice(0, longestItemName).replace(/[\uD800-\uDBFF]$/, ''),
    total: Math.round(total),
    ...(isWhole(unitPrice) && { unitPrice }),
  }));
}
