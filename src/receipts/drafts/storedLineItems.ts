/*
 * Converts line items between the receipt parser's form and the JSON kept in storage. Writing
 * adjusts items to the limits, while reading trusts nothing about the JSON and rebuilds each item
 * from checked fields. Both directions share the same limits and the same test for whole amounts.
 */
import type { StoredReceiptLineItem } from '../parser/receiptTypes';

const maxLineItems = 100;
const maxItemNameLength = 200;

/** Parses stored items, and ignores invalid items. */
export function parseLineItems(json: string): StoredReceiptLineItem[] {
  let items: unknown;
  try {
    // If the text isn't valid JSON, `items` stays undefined and the array check below returns an
    // empty list.
    items = JSON.parse(json);
  } catch {}
  if (!Array.isArray(items) || items.length > maxLineItems) return [];
  return items.flatMap((item: Partial<Record<keyof StoredReceiptLineItem, unknown>> | null) => {
    // A null entry is read as an empty object, so it fails the checks instead of throwing.
    const { name, quantity, total, unitPrice, confidence } = item ?? {};
    const isValidItem =
      typeof name === 'string' &&
      name.length >= 1 &&
      name.length <= maxItemNameLength &&
      typeof quantity === 'number' &&
      quantity > 0 &&
      isWholeAmount(total) &&
      total > 0 &&
      (unitPrice == null || isWholeAmount(unitPrice)) &&
      (confidence == null || (typeof confidence === 'number' && confidence >= 0 && confidence <= 1));
    if (!isValidItem) return [];
    // Only known fields are copied. An optional field that is null is left out, not stored as
    // null.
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

/**
 * Zero passes here, which is allowed for a unit price. The total needs its own check for more than
 * zero.
 */
const isWholeAmount = (value: unknown): value is number =>
  Number.isSafeInteger(value) && (value as number) >= 0;

/** Shortens and rounds items, so that `parseLineItems` accepts them. */
export function toStorableLineItems(items: StoredReceiptLineItem[]): StoredReceiptLineItem[] {
  // Items after the first 100 are dropped, because `parseLineItems` returns nothing for a longer
  // list.
  return items.slice(0, maxLineItems).map(({ name, unitPrice, total, ...item }) => ({
    ...item,
    // Removes half an emoji at the end of a shortened name.
    name: name.slice(0, maxItemNameLength).replace(/[\uD800-\uDBFF]$/, ''),
    total: Math.round(total),
    ...(isWholeAmount(unitPrice) && { unitPrice }),
  }));
}
