import {
  decodeReconciliationRequest,
  encodeReconciliationRequest,
  isValidStatementDate,
  runReconciliationAttempt,
  validateReconciliationReceipts,
} from './reconciliation';

const request = {
  accountId: 'wallet',
  statementDate: '2026-03-31',
  statementBalance: 1_250_000,
  selectedTransactionIds: ['b', 'B', 'a'],
  reason: 'phí "ẩn"',
};
const text = encodeReconciliationRequest(request);

test('two requests are equal if only the order of transactions differs', () => {
  expect(text).toBe(
    '{"accountId":"wallet","statementDate":"2026-03-31","statementBalance":1250000,' +
      '"selectedTransactionIds":["B","a","b"],"reason":"phí \\"ẩn\\""}',
  );
  expect(decodeReconciliationRequest(JSON.stringify(request))).toEqual(request);
});

test.each([
  ['an additional field', { ...request, extra: 1 }],
  ['a missing field', { ...request, reason: undefined }],
  ['a field with a wrong name', { ...request, reason: undefined, because: '' }],
  ['a fraction', { ...request, statementBalance: 1.5 }],
  ['a balance above the maximum', { ...request, statementBalance: 9_000_000_000_001 }],
  ['a duplicate id', { ...request, selectedTransactionIds: ['a', 'a'] }],
  ['a day that does not exist', { ...request, statementDate: '2026-02-29' }],
  ['an array', [request]],
])('rejects an invalid reconciliation request: %s', (_name, value) => {
  expect(decodeReconciliationRequest(JSON.stringify(value))).toBeNull();
});

test('rejects a reconciliation request that is not JSON', () => {
  expect(decodeReconciliationRequest('{')).toBeNull();
});

test.each([
  ['2028-02-29', true],
  ['2026-03-31', true],
  ['2028-03-01', false],
  ['2026-02-29', false],
  ['2026-04-31', false],
  ['2026-3-1', false],
])('checks the date of a bank statement: %s', (day, valid) => {
  expect(isValidStatementDate(day, '2028-02-29')).toBe(valid);
});

test('stores at most 50,000 bank statement checks', () => {
  const history = Array.from({ length: 50_000 }, (_, index) => ({
    id: `r${index}`,
    payload: text,
    difference: 0,
  }));
  expect(() => validateReconciliationReceipts(undefined)).not.toThrow();
  expect(() => validateReconciliationReceipts(history)).not.toThrow();
  const [first] = history;
  for (const invalidHistory of [
    null,
    {},
    [...history, { id: 'one more', payload: text, difference: 0 }],
    [first, first],
    [{ ...first, id: '' }],
    [{ ...first, payload: '{}' }],
    [{ ...first, difference: 0.5 }],
  ]) {
    expect(() => validateReconciliationReceipts(invalidHistory)).toThrow('Invalid reconciliation history');
  }
});

test('a reconciliation succeeds even if reloading the data fails', async () => {
  const refresh = jest.fn().mockRejectedValue(new Error('offline'));
  expect(await runReconciliationAttempt(async () => 7, refresh)).toEqual({ result: 7, refreshFailed: true });
  expect(
    await runReconciliationAttempt(
      async () => 7,
      async () => {},
    ),
  ).toEqual({
    result: 7,
    refreshFailed: false,
  });
  refresh.mockClear();
  const rejected = runReconciliationAttempt(() => Promise.reject(new Error('refused')), refresh);
  await expect(rejected).rejects.toThrow('refused');
  expect(refresh).not.toHaveBeenCalled();
});
