/*
 * Checks the steps that clean a photo before text is read: emptying zeros, erasing ruled lines,
 * measuring letters and evening out the light. Small pages are drawn as text, and the results are
 * turned back into text for comparison. Photos with shadows are computed from pixel coordinates
 * instead.
 */
import { convertImageToText, createImage, createImageFromText } from '@/testing/grayImages';
import { eraseRuledLines } from './eraseRuledLines';
import { findMarks, getLetterHeight } from './marks';
import { normalizeLight } from './normalizeLight';
import { removeZeroDots } from './removeZeroDots';

it('removes the dot inside a printed zero', () => {
  const number = createImageFromText(`

   #########     ##       ###
  ##       ##    ##       ###
  ##       ##
  ##       ##    ##       ###
  ##   #   ##    ##       ###
  ##   #   ##    ##       ###
  ##       ##    ##
  ##       ##    ##   ##
  ##       ##    ##   ##
   #########     ##   ##

`);
  // Only the rows with the dot match this pattern, so the expected text also proves that the small
  // marks beside the zero stay.
  const empty = convertImageToText(number).replaceAll('##   #   ##', '##       ##');
  expect(convertImageToText(removeZeroDots(number, findMarks(number), 20))).toBe(empty);
});

it('removes a blurred dot inside a zero', () => {
  const [ink, blur] = [0, 100];
  const zero = createImageFromText(`

    ######
   ##    ##
   ##    ##
   ## ## ##
   ## ## ##
   ##    ##
   ##    ##
    ######

`);
  // This text must be made before the gaps are darkened below, because it describes the clean
  // zero.
  const empty = convertImageToText(zero).replaceAll('## ## ##', '##    ##');
  // Finds single pixels between two ink pixels. The two dotted rows have two each, which makes
  // four, and darkening them links the dot to the ring.
  const gaps = [...zero.data.keys()].filter(
    (index) => zero.data[index] !== ink && zero.data[index - 1] === ink && zero.data[index + 1] === ink,
  );
  for (const index of gaps) zero.data[index] = blur;
  expect(gaps).toHaveLength(4);
  expect(convertImageToText(removeZeroDots(zero, findMarks(zero), 20))).toBe(empty);
});

it('removes printed lines from a receipt, but no letters', () => {
  const table = createImageFromText(`

  ##########################


     ###  ##
     ###  ##

`);
  // Joining the rows without line breaks and indentation leaves "###  ##" twice in a row, and
  // nothing of the line.
  expect(convertImageToText(eraseRuledLines(table, 5)).split(/\n */).join('')).toBe('###  #####  ##');
});

it("doesn't change a zero that consists of small dots", () => {
  const zero = createImageFromText(`

    ## ## ##
    ## ## ##

  ##        ##
  ##        ##

  ##   ##   ##
  ##   ##   ##

  ##        ##
  ##        ##

    ## ## ##
    ## ## ##

`);
  expect(convertImageToText(removeZeroDots(zero, findMarks(zero), 20))).toBe(convertImageToText(zero));
});

it.each([
  [
    'digits that touch a line below them',
    `

       ##   ####
       ##   ####
       ##   ####
       ##   ####
  ##########################


`,
    `

       ##   ####
       ##   ####
       ##   ####
       ##   ####
       ##   ####


`,
  ],
  [
    'digits with a line through them',
    `

       ##   ####
       ##   ####
  ##########################
       ##   ####
       ##   ####

`,
    `

       ##   ####
       ##   ####
       ##   ####
       ##   ####
       ##   ####

`,
  ],
  [
    'a thick stroke of a large title',
    `

  ######################
  ######################
  ######################
  ######################

`,
    null,
  ],
])("doesn't damage letters when lines are removed: %s", (_, drawn, left) => {
  // Null means that the drawing must stay as it is. The title stroke is 22 pixels long, more than
  // the minimum of 5 × 4 = 20, but its 4 rows exceed the allowed thickness of 22 / 8 = 2.75.
  expect(convertImageToText(eraseRuledLines(createImageFromText(drawn), 5))).toBe(
    convertImageToText(createImageFromText(left ?? drawn)),
  );
});

it('measures the height of the letters in a photo', () => {
  // The tile joints form a grid of long lines that must not count as letters. The letters reach
  // from row 80 to row 95, which gives the height 16.
  const isTile = (x: number, y: number) => x % 60 < 2 || y % 60 < 2;
  const isLetter = (x: number, y: number) => y >= 80 && y < 96 && x > 70 && x < 110 && x % 10 < 6;
  const page = createImage(240, 180, (x, y) => (isTile(x, y) || isLetter(x, y) ? 0 : 255));
  expect(getLetterHeight(findMarks(page), page)).toBe(16);
});

it('removes the shadow of a finger from a photo', () => {
  const photo = createImage(
    300,
    200,
    (x, y) => (Math.abs(x - 150) < 30 ? 120 : 240) * (y % 20 < 6 && x % 10 < 4 ? 0.4 : 1),
  );
  const { data, width } = normalizeLight(photo);
  // Row 110 is blank paper, because 110 % 20 is 10. Column 150 lies in the shadow and column 50
  // outside it, and both must become white.
  expect([data[110 * width + 150], data[110 * width + 50]]).toEqual([255, 255]);
  expect(data[100 * width + 152]).toBeLessThan(60);
});

it('makes faint text easier to read', () => {
  const isInk = (x: number, y: number) => y % 20 < 6 && x % 10 < 4;
  // The photo gets darker from left to right, and the ink is only a little darker than the paper.
  const photo = createImage(300, 200, (x, y) => (240 - x * 0.55) * (isInk(x, y) ? 0.6 : 1));
  const { data, width } = normalizeLight(photo);
  // Each column ends in 2, so row 100 hits ink and row 110 hits paper. Ink at column 12 has about
  // 140 and paper at column 282 about 85, so no single threshold could separate them in the photo.
  for (const x of [12, 152, 282]) {
    expect(data[100 * width + x]).toBeLessThan(60);
    expect(data[110 * width + x]).toBe(255);
  }
});
