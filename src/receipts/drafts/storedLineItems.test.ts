/*
 * Checks both directions of storing line items: shortening and rounding before they are written,
 * and dropping invalid ones when they are read.
 */
import { parseLineItems, toStorableLineItems } from './storedLineItems';

const item = { name: 'Phở', quantity: 1, unitPrice: 45_000, total: 45_000, confidence: 0.9 };
const store = (...items: object[]) => parseLineItems(JSON.stringify(items));

test('shortens long item names before storing them', () => {
  const invoice = {
    name: 'Bột giặt',
    quantity: 7.5,
    unitPrice: 13888.89,
    total: 104166.68,
    confidence: 0.95,
  };
  // The name has a `length` of 201, because the emoji takes two units. A cut at 200 leaves half
  // the emoji, which is removed too, so 199 letters remain.
  const wordy = { ...item, name: `${'a'.repeat(199)}🍜` };
  const many = Array.from({ length: 101 }, () => item);
  const kept = parseLineItems(JSON.stringify(toStorableLineItems([invoice, wordy, ...many])));
  expect(kept).toHaveLength(100);
  // The total 104166.68 is rounded to 104167, but the unit price 13888.89 is left out because it
  // isn't whole.
  expect(kept.slice(0, 3)).toEqual([
    { name: 'Bột giặt', quantity: 7.5, total: 104167, confidence: 0.95 },
    { ...item, name: 'a'.repeat(199) },
    item,
  ]);
});

test('ignores invalid stored items', () => {
  const { unitPrice, confidence, ...least } = item;
  const wrong = [
    { name: '' },
    { name: 'a'.repeat(201) },
    { quantity: 0 },
    { total: 0 },
    { total: 1.5 },
    { unitPrice: -1 },
    { confidence: 2 },
  ];
  expect(store(item, ...wrong.map((field) => ({ ...item, ...field })), least)).toEqual([item, least]);
  // Null in an optional field counts as missing and doesn't make the item invalid.
  expect(store({ ...least, unitPrice: null, confidence: null })).toEqual([least]);
  // A list of 101 items is rejected as a whole, not cut to 100.
  expect([parseLineItems('{'), parseLineItems('{}'), store(...Array(101).fill(item))]).toEqual([[], [], []]);
});
