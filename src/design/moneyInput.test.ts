/*
 * Checks how edits of a dotted amount become a raw amount and a caret position. Each table row
 * goes through `editNativeMoneyInput` with the caret as reported after the edit, and one assertion
 * compares the raw amount and the formatted text with its caret.
 */
import {
  editMoneyInput,
  editNativeMoneyInput,
  formatMoneyInput,
  shouldReleaseMoneySelection,
} from './moneyInput';

/** The character "|" stands for the caret, for example "12|.345". */
const caretIn = (text: string) => {
  const position = text.indexOf('|');
  return { text: text.replace('|', ''), selection: { start: position, end: position } };
};
const withCaret = (text: string, position: number) => `${text.slice(0, position)}|${text.slice(position)}`;

test.each([
  // The columns: old text, edited text, amount, displayed text. The character "|" is the caret.
  ['1.234', '1.2345|', '12345', '12.345|'],
  ['12.345', '129|.345', '129345', '129|.345'],
  ['12.345', '12.9|345', '129345', '129|.345'],
  ['1.234', '1|234', '234', '|234'],
  ['12.345', '12|345', '1345', '1|.345'],
  ['1.234.567', '1.234|567', '123567', '123|.567'],
  ['1.234.567', '1.2|4.567', '124567', '12|4.567'],
  ['1.234.567', '1.2|67', '1267', '1.2|67'],
  ['', '2,500,000|', '2500000', '2.500.000|'],
  ['', '1 234 567|', '1234567', '1.234.567|'],
  ['', '0001234|', '0001234', '0.001.234|'],
  ['', '12.50|', '1250', '1.250|'],
  ['', '-|', '-', '-|'],
  ['-123', '-1234|', '-1234', '-1.234|'],
  ['12', '12abc|', '12abc', '12abc|'],
  ['1.234', '1.234a|', '1.234a', '1.234a|'],
  ['1.234a', '1.234|', '1234', '1.234|'],
  ['1.234.567', '8|', '8', '8|'],
  ['1.234', '|', '', '|'],
  // Only the caret shows where the user has typed the new zero.
  ['100.000', '10|00.000', '1000000', '1.0|00.000'],
])('changing the text "%s" to "%s" gives the amount "%s"', (before, reported, raw, after) => {
  const { text, selection } = caretIn(reported);
  const edit = editNativeMoneyInput(before, text, selection);
  expect([edit.raw, withCaret(formatMoneyInput(edit.raw), edit.selection.start)]).toEqual([raw, after]);
});

test('puts the caret after the inserted text', () => {
  // Without a selection, or with an end of 40 outside the six characters, the caret falls back to
  // the end of the inserted "9".
  expect(editNativeMoneyInput('1.234', '91.234').selection.start).toBe(1);
  expect(editNativeMoneyInput('1.234', '91.234', { start: 4, end: 40 }).selection.start).toBe(1);
  // The old caret at 1 moves by the one added character to 2. In "1.000.000" the second digit ends
  // at position 3.
  expect(editMoneyInput('100.000', '1000.000', { start: 1, end: 1 }).selection.start).toBe(3);
});

test('keeps all digits of a very long amount', () => {
  // A JavaScript number can't hold these 23 digits exactly, so the formatting must work on the
  // text.
  expect(formatMoneyInput('12345678901234567890123')).toBe('12.345.678.901.234.567.890.123');
});

test('keeps the caret in place until the user moves it', () => {
  const at = (position: number) => ({ start: position, end: position });
  // Position 3 differs from both the forced caret at 5 and the caret reported with the edit at 4,
  // so it counts as a move.
  expect(shouldReleaseMoneySelection(at(3), at(5), at(4))).toBe(true);
  expect(shouldReleaseMoneySelection(at(4), at(5), at(4))).toBe(false);
  expect(shouldReleaseMoneySelection(at(5), at(5), at(4))).toBe(false);
  expect(shouldReleaseMoneySelection(at(3), null, at(4))).toBe(false);
});
