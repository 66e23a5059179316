import { parseLineNumber } from './parseLineNumber';

test.each([
  ['1,5', 1.5],
  [' 2.125 ', 2.125],
  ['0,0', null],
  ['1.2345', null],
  ['', null],
])('reads the quantity "%s" as %s', (text, quantity) => expect(parseLineNumber(text, true)).toBe(quantity));

test.each([
  ['12.500', 12_500],
  ['12 500', 12_500],
  ['12500', 12_500],
  ['0', 0],
  ['1.23', null],
  ['12.5', null],
  ['9'.repeat(20), null],
])('reads the amount "%s" as %s', (text, money) => expect(parseLineNumber(text, false)).toBe(money));
