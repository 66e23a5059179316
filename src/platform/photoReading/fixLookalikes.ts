/** Letters, and the digits for which recognisers take them. */
const digits: Record<string, string> = {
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
const numberLike = new RegExp(`^-?[\\d.,/${Object.keys(digits).join('')}-]+`);
export const amountShape = /^-?\d{1,3}([.,]\d{3})+$/;
const date = /^\d{1,2}([/.-])\d{1,2}\1(\d{4}|\d{2})$/;
/** A recogniser that can't decide writes both. */
const undecided = /0O|O0/g;

/** Letters and digits that look alike are told apart by the word around them: "45.OOO" is an amount, "T0TAL" is none. */
export const withoutLookalikes = (text: string): string =>
  asNumber(text) ??
  asNumber(text.replace(undecided, '0')) ??
  text.replace(/(?<=\p{Lu})(0O|O0|0)(?=\p{L})/gu, 'O').replace(/(?<=\p{Ll})0(?=\p{L})/gu, 'o');

function asNumber(text: string): string | null {
  const [like = ''] = numberLike.exec(text) ?? [];
  const [first = '', ...others] = like.replace(/^-/, '').split(/[.,/-]/);
  // A group without any digit can only be noughts, or "1.BIO" were a price.
  if (!/\d/.test(first) || !others.every((group) => /\d|^[Oo]+$/.test(group))) return null;
  const number = Array.from(like, (sign) => digits[sign] ?? sign)
    .join('')
    // Narrow print loses its first dot: "1525.230".
    .replace(/^(-?\d{1,3})(\d{3})([.,])(\d{3})$/, '$1$3$2$3$4');
  // Any other letter at the end is a measure: "1.25l".
  const isAmount = amountShape.test(number) && /[\dOo]$/.test(like);
  return isAmount || date.test(number) ? number + text.slice(like.length) : null;
}
