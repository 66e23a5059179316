import { inferReceiptRotation, orientReceiptLines } from './textRotation';

const line = (angle: number, { letters = 10, confidence = 0.9 } = {}) => ({
  text: 'a'.repeat(letters),
  angle,
  confidence,
});

it.each([
  ['upright text', [line(2), line(-3)], 0],
  ['text that runs downward', [line(90), line(110)], 270],
  ['text that runs upward', [line(-88), line(271)], 90],
  ['upside-down text', [line(180), line(-179)], 180],
  ['too slanted text', [line(45), line(111)], null],
  ['a single line', [line(0)], null],
  ['lines with low confidence', [line(0, { confidence: 0.4 }), line(0, { confidence: 0.4 })], null],
  ['lines with just enough confidence', [line(0, { confidence: 0.5 }), line(0, { confidence: 0.5 })], 0],
  ['lines in different directions', [line(0), line(0), line(90, { letters: 8 })], null],
  ['lines with too few letters', [line(0, { letters: 3 }), line(0, { letters: 3 })], null],
])('detects how a photo is rotated: %s', (_, lines, rotation) => {
  expect(inferReceiptRotation(lines)).toBe(rotation);
});

it('sorts the text lines of a rotated photo from top to bottom', () => {
  const lines = [
    { text: 'last', left: 10, top: 20, right: 30, bottom: 90 },
    { text: 'first', left: 50, top: 20, right: 70, bottom: 90 },
    { text: 'nowhere' },
  ];
  // Rotates a photo of 100 × 200 pixels clockwise.
  expect(orientReceiptLines(lines, 100, 200, 90)).toEqual([
    { text: 'nowhere' },
    { text: 'last', left: 110, top: 10, right: 180, bottom: 30 },
    { text: 'first', left: 110, top: 50, right: 180, bottom: 70 },
  ]);
  expect(orientReceiptLines(lines, 100, 200, 270)[1]).toMatchObject({ text: 'first', left: 20, top: 30 });
  expect(orientReceiptLines(lines, 100, 200, 180)[1]).toMatchObject({ left: 30, top: 110, right: 50 });
});
