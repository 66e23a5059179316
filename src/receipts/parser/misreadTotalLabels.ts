import { perText } from './memoizeByText';
import { normalizeReceiptLabel } from './normalizeReceiptLabel';

/** 1: a plain total, 2: the total to pay. The first phrase that fits gives the role. */
const phrases: { words: string[]; role: 1 | 2 }[] = [
  { words: ['tong', 'thanh', 'toan'], role: 2 },
  { words: ['tong', 'tien', 'thanh', 'toan'], role: 2 },
  { words: ['thanh', 'toan'], role: 2 },
  { words: ['phai', 'tra'], role: 2 },
  { words: ['can', 'tra'], role: 2 },
  { words: ['tong', 'cong'], role: 1 },
  { words: ['tong', 'tien'], role: 2 },
  { words: ['tong', 'gom', 'vat'], role: 1 },
];

/** Letters that faint print turns into each other. */
const lookAlikes = ['rt', 'tr', 'eo', 'oe'];

/** The role of a total phrase in which one or two words were misread; none for a phrase read right. */
export const noisyReceiptSummaryRole = perText((text): 1 | 2 | null => {
  const words = (normalizeReceiptLabel(text).split(/\d/, 1)[0] ?? '')
    .replace(/[^a-z ]/g, ' ')
    .split(' ')
    .filter((word) => word !== '');
  const phrase = phrases.find(({ words: expected }) => {
    if (expected.length !== words.length) return false;
    const misread = expected.filter((word, at) => word !== words[at]).length;
    return (
      misread >= 1 &&
      misread <= 2 &&
      expected.every((word, at) => differsByAtMostOneCharacter(words[at]!, word))
    );
  });
  return phrase?.role ?? null;
});

function differsByAtMostOneCharacter(read: string, expected: string): boolean {
  if (read === expected) return true;
  if (expected === 'tong' && /^(?:[ilr]ong|teng)$/.test(read)) return true;
  if (expected === 'thanh' && read === 'thant') return true;
  if (Math.abs(read.length - expected.length) > 1) return false;
  let edits = 0;
  let r = 0;
  let e = 0;
  while (r < read.length && e < expected.length) {
    if (read[r] === expected[e]) {
      r += 1;
      e += 1;
      continue;
    }
    edits += 1;
    if (edits > 1) return false;
    if (read.length === expected.length && !lookAlikes.includes(read[r]! + expected[e]!)) return false;
    // A letter too many or too few: only the longer word moves on.
    if (read.length >= expected.length) r += 1;
    if (read.length <= expected.length) e += 1;
  }
  const hasRest = r < read.length || e < expected.length;
  return edits + (hasRest ? 1 : 0) <= 1;
}
