import { memoizeByText } from './memoizeByText';
import { normalizeReceiptLabel } from './normalizeReceiptLabel';

/** Words of labels for totals. Role 1 is any total, and role 2 is the amount to pay. */
const totalPhrases: { words: string[]; role: 1 | 2 }[] = [
  { words: ['tong', 'thanh', 'toan'], role: 2 },
  { words: ['tong', 'tien', 'thanh', 'toan'], role: 2 },
  { words: ['thanh', 'toan'], role: 2 },
  { words: ['phai', 'tra'], role: 2 },
  { words: ['can', 'tra'], role: 2 },
  { words: ['tong', 'cong'], role: 1 },
  { words: ['tong', 'tien'], role: 2 },
  { words: ['tong', 'gom', 'vat'], role: 1 },
];

/** Pairs of letters that the text recognition often confuses. */
const similarLetterPairs = ['rt', 'tr', 'eo', 'oe'];

/** Returns the role of a misread label of a total, such as "Thah toán", or null for any other text. */
export const noisyReceiptSummaryRole = memoizeByText((text): 1 | 2 | null => {
  const words = (normalizeReceiptLabel(text).split(/\d/, 1)[0] ?? '')
    .replace(/[^a-z ]/g, ' ')
    .split(' ')
    .filter((word) => word !== '');
  const matchingPhrase = totalPhrases.find(({ words: expected }) => {
    if (expected.length !== words.length) return false;
    const misreadWordCount = expected.filter((word, index) => word !== words[index]).length;
    return (
      misreadWordCount >= 1 &&
      misreadWordCount <= 2 &&
      expected.every((word, index) => differsByAtMostOneCharacter(words[index]!, word))
    );
  });
  return matchingPhrase?.role ?? null;
});

function differsByAtMostOneCharacter(actual: string, expected: string): boolean {
  if (actual === expected) return true;
  if (expected === 'tong' && /^(?:[ilr]ong|teng)$/.test(actual)) return true;
  if (expected === 'thanh' && actual === 'thant') return true;
  if (Math.abs(actual.length - expected.length) > 1) return false;
  let differenceCount = 0;
  let actualIndex = 0;
  let expectedIndex = 0;
  while (actualIndex < actual.length && expectedIndex < expected.length) {
    if (actual[actualIndex] === expected[expectedIndex]) {
      actualIndex += 1;
      expectedIndex += 1;
      continue;
    }
    differenceCount += 1;
    if (differenceCount > 1) return false;
    if (
      actual.length === expected.length &&
      !similarLetterPairs.includes(actual[actualIndex]! + expected[expectedIndex]!)
    )
      return false;
    // If one word has an extra letter, this letter is skipped.
    if (actual.length >= expected.length) actualIndex += 1;
    if (actual.length <= expected.length) expectedIndex += 1;
  }
  const hasRemainingLetter = actualIndex < actual.length || expectedIndex < expected.length;
  return differenceCount + (hasRemainingLetter ? 1 : 0) <= 1;
}
