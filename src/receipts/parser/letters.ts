/** Matches Latin letters, including those with Vietnamese accents. */
const latinLetters = /[A-Za-z\u00c0-\u1ef9]/g;

export function getLetters(text: string): string[] {
  return text.match(latinLetters) ?? [];
}

export function hasLetter(text: string): boolean {
  return /[A-Za-z\u00c0-\u1ef9]/.test(text);
}

/** Replaces every letter with "a", so that search patterns can be short and fast. */
function replaceLettersWithA(text: string): string {
  return text.replace(/\p{L}/gu, 'a');
}

export function hasThreeLettersInARow(text: string): boolean {
  return replaceLettersWithA(text).includes('aaa');
}

/** Matches a word whose letters were replaced with "a". Words such as "7UP" and "A4" match too. */
const wordPattern = /^[(["'•*-]?(?:a{2,}|\d+a+|a+\d+)[.,:;)\]"'/-]*$/;

export function receiptNameHasWord(name: string): boolean {
  return replaceLettersWithA(name)
    .split(/\s+/)
    .some((word) => wordPattern.test(word));
}
