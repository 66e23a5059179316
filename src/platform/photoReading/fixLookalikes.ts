/** Letters that look like digits, such as O and 0. */
const digitByLetter: Record<string, string> = {
  O: '0',
  o: '0',
  Q: '0',
  I: '1',
  l: '1',
  '|': '1',
  Z: '2',
  z: '2',
  S: '5',
  s: '5',
  G: '6',
  b: '6',
  Ó: '6',
  ó: '6',
  B: '8',
  g: '9',
  q: '9',
};
const numberPattern = new RegExp(`^-?[\\d.,/${Object.keys(digitByLetter).join('')}-]+`);
export const amountPattern = /^-?\d{1,3}([.,]\d{3})+$/;
const datePattern = /^\d{1,2}([/.-])\d{1,2}\1(\d{4}|\d{2})$/;
/** Text recognition sometimes reads a single zero as "0O" or "O0". */
const doubleZeroPattern = /0O|O0/g;

/** Corrects letters and digits that look alike: "45.OOO" becomes "45.000", and "T0TAL" becomes "TOTAL". */
export const fixLookalikes = (text: string): string =>
  toNumberText(text) ??
  toNumberText(text.replace(doubleZeroPattern, '0')) ??
  text.replace(/(?<=\p{Lu})(0O|O0|0)(?=\p{L})/gu, 'O').replace(/(?<=\p{Ll})0(?=\p{L})/gu, 'o');

function toNumberText(text: string): string | null {
  const [candidate = ''] = numberPattern.exec(text) ?? [];
  const [first = '', ...others] = candidate.replace(/^-/, '').split(/[.,/-]/);
  // Returns null if the text is a word, such as "1.BIO", and not a number.
  if (!/\d/.test(first) || !others.every((group) => /\d|^[Oo]+$/.test(group))) return null;
  const numberText = Array.from(candidate, (char) => digitByLetter[char] ?? char)
    .join('')
    // Adds the first dot, which is often missed in narrow print: "1525.230" becomes "1.525.230".
    .replace(/^(-?\d{1,3})(\d{3})([.,])(\d{3})$/, '$1$3$2$3$4');
  // An amount must end in a digit or the letter O. This excludes texts such as "1.25l" (liters).
  const isAmount = amountPattern.test(numberText) && /[\dOo]$/.test(candidate);
  return isAmount || datePattern.test(numberText) ? numberText + text.slice(candidate.length) : null;
}
