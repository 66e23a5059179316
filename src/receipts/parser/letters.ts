/** Latin letters, all Vietnamese accents included. */
const latinLetters = /[A-Za-z\u00c0-\u1ef9]/g;

export function lettersOf(text: string): string[] {
  return text.match(latinLetters) ?? [];
}

export function hasLetter(text: string): boolean {
  return /[A-Za-z\u00c0-\u1ef9]/.test(text);
}

/** Every letter of any script as an "a": patterns on that are short and quick. */
function lettersAsA(text: string): string {
  return text.replace(/\p{L}/gu, 'a');
}

/** Three letters in a row: enough to be a name. */
export function hasLongWord(text: string): boolean {
  return lettersAsA(text).includes('aaa');
}

/** A word, or letters and digits as in "7UP" and "A4", between punctuation marks. */
const word = /^[(["'•*-]?(?:a{2,}|\d+a+|a+\d+)[.,:;)\]"'/-]*$/;

export function receiptNameHasWord(name: string): boolean {
  return lettersAsA(name)
    .split(/\s+/)
    .some((token) => word.test(token));
}
