import { anAccount } from '@/testing/records';
import { destinationsFor, settleEnds } from './transferEnds';

const [a, b, c] = [
  anAccount({ id: 'a' }),
  anAccount({ id: 'b', currencyCode: 'USD' }),
  anAccount({ id: 'c' }),
];
const open = { sourceId: null, destinationId: null };

test.each([
  ['the first two of one currency', open, [a, b, c], undefined, 'a', 'c'],
  ['the wallet of the wished currency', open, [a, b, c], 'USD', 'b', null],
  ['another one where nobody has that currency', open, [a, b, c], 'EUR', 'a', 'c'],
  ['nothing before there is a wallet', open, [], undefined, null, null],
  ['a second wallet as soon as there is one', { ...open, sourceId: 'c' }, [a, b, c], undefined, 'c', 'a'],
  [
    'no other wallet for one that is gone',
    { sourceId: 'x', destinationId: 'c' },
    [a, c],
    undefined,
    'x',
    'c',
  ],
])('takes %s', (_, ends, wallets, currency, sourceId, destinationId) => {
  expect(settleEnds(ends, wallets, currency)).toEqual({ sourceId, destinationId });
});

test('money goes to other wallets of its currency alone', () => {
  expect(destinationsFor('a', [a, b, c])).toEqual([c]);
  expect(destinationsFor('gone', [a, b, c])).toEqual([]);
});
