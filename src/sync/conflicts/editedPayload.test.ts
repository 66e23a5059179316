import { canReplace } from './editedPayload';

const request = {
  title: 'Điện',
  amount: 500_000,
  note: 'tháng 3',
  walletId: 'cash',
  categoryId: null,
  nextDueAt: '2026-03-05T05:00:00.000Z',
};
const original = { clientEntityId: 'power', request };

test.each([
  ['the same again', request, true],
  ['another amount', { ...request, amount: 450_000 }, true],
  [
    'no wallet, another category and no note',
    { ...request, walletId: null, categoryId: 'home', note: '' },
    true,
  ],
  ['a word for the amount', { ...request, amount: '450k' }, false],
  ['no amount', { ...request, amount: 0 }, false],
  ['no title', { ...request, title: null }, false],
  ['a day that is none', { ...request, nextDueAt: 'mai' }, false],
  ['nothing', undefined, false],
])('a refused change that is corrected to say %s', (_, edited, fits) => {
  expect(canReplace({ clientEntityId: 'power', request: edited }, original)).toBe(fits);
});

test('an edit of parts keeps its record, its version and whole parts', () => {
  const parts = {
    id: 'dinner',
    request: { expectedVersion: 2, splits: [{ categoryId: 'food', amount: 50_000 }] },
  };
  const withSplits = (splits: unknown) => ({ id: 'dinner', request: { expectedVersion: 3, splits } });
  expect(canReplace(withSplits([]), parts)).toBe(true);
  expect(canReplace(withSplits([{ categoryId: 'food' }]), parts)).toBe(false);
  expect(canReplace(withSplits('food'), parts)).toBe(false);
  expect(canReplace({ ...parts, id: '' }, parts)).toBe(false);
});
