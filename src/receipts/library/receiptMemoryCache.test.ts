import type { CloudReceipt } from '@/src/session/apiReplies';
import { recallReceipt, recallTransactionReceipt, rememberReceipt } from './receiptMemoryCache';

const receipt = (id: string, fields: Partial<CloudReceipt> = {}) =>
  ({ id, version: 1, ...fields }) as CloudReceipt;

test("doesn't lose the items of a receipt", () => {
  const whole = receipt('r', { lineItems: [] });
  rememberReceipt('lan', whole);
  rememberReceipt('lan', receipt('r', { transactionId: 'lunch' }));
  expect(recallTransactionReceipt('lan', 'lunch')).toBe(whole);

  const changed = receipt('r', { version: 2 });
  rememberReceipt('lan', changed);
  expect(recallReceipt('lan', 'r')).toBe(changed);
});

test('finds a receipt by the id of its transaction', () => {
  const [old, moved] = [receipt('m', { transactionId: 'a' }), receipt('m', { transactionId: 'b' })];
  rememberReceipt('lan', old);
  rememberReceipt('lan', moved);
  expect([recallTransactionReceipt('lan', 'a'), recallTransactionReceipt('lan', 'b')]).toEqual([
    moved,
    moved,
  ]);
  expect(recallReceipt('minh', 'm')).toBeNull();
  expect(recallTransactionReceipt('minh', 'a')).toBeNull();
});

test('keeps at most 200 receipts in the cache', () => {
  const names = Array.from({ length: 200 }, (_, index) => `many-${index}`);
  for (const name of names) rememberReceipt('lan', receipt(name, { transactionId: name }));
  rememberReceipt('lan', receipt('many-0', { transactionId: 'many-0', version: 2 }));
  expect(recallReceipt('lan', 'many-0')).not.toBeNull();

  rememberReceipt('minh', receipt('one more'));
  expect(recallTransactionReceipt('lan', 'many-0')).toBeNull();
  expect(recallReceipt('lan', 'many-1')).not.toBeNull();
  expect(recallReceipt('minh', 'one more')).not.toBeNull();
});
