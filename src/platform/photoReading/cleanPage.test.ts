import { drawingOf, paint, pictureOf } from '@/testing/grayImages';
import { eraseRules } from './eraseRuledLines';
import { findMarks, letterHeight } from './marks';
import { evenLight } from './normalizeLight';
import { emptyZeros } from './removeZeroDots';

it('takes the dots out of zeros, and leaves every other mark alone', () => {
  const number = pictureOf(`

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
  const empty = drawingOf(number).replaceAll('##   #   ##', '##       ##');
  expect(drawingOf(emptyZeros(number, findMarks(number), 20))).toBe(empty);
});

it('takes out a dot that has blurred into its zero', () => {
  const [ink, blur] = [0, 100];
  const zero = pictureOf(`

    ######
   ##    ##
   ##    ##
   ## ## ##
   ## ## ##
   ##    ##
   ##    ##
    ######

`);
  const empty = drawingOf(zero).replaceAll('## ## ##', '##    ##');
  const gaps = [...zero.data.keys()].filter(
    (at) => zero.data[at] !== ink && zero.data[at - 1] === ink && zero.data[at + 1] === ink,
  );
  for (const at of gaps) zero.data[at] = blur;
  expect(gaps).toHaveLength(4);
  expect(drawingOf(emptyZeros(zero, findMarks(zero), 20))).toBe(empty);
});

it('erases the rules of a table, but no letter', () => {
  const table = pictureOf(`

  ##########################


     ###  ##
     ###  ##

`);
  expect(drawingOf(eraseRules(table, 5)).split(/\n */).join('')).toBe('###  #####  ##');
});

it('leaves the dots of a matrix printer, which lie between each other', () => {
  const zero = pictureOf(`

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
  expect(drawingOf(emptyZeros(zero, findMarks(zero), 20))).toBe(drawingOf(zero));
});

it.each([
  [
    'digits that stand on a rule',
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
    'a stroke of a large title',
    `

  ######################
  ######################
  ######################
  ######################

`,
    null,
  ],
])('keeps %s', (_, drawn, left) => {
  expect(drawingOf(eraseRules(pictureOf(drawn), 5))).toBe(drawingOf(pictureOf(left ?? drawn)));
});

it('measures print by its letters, whatever else lies on the page', () => {
  const isTile = (x: number, y: number) => x % 60 < 2 || y % 60 < 2;
  const isLetter = (x: number, y: number) => y >= 80 && y < 96 && x > 70 && x < 110 && x % 10 < 6;
  const page = paint(240, 180, (x, y) => (isTile(x, y) || isLetter(x, y) ? 0 : 255));
  expect(letterHeight(findMarks(page), page)).toBe(16);
});

it('makes the shadow of a finger white', () => {
  const photo = paint(
    300,
    200,
    (x, y) => (Math.abs(x - 150) < 30 ? 120 : 240) * (y % 20 < 6 && x % 10 < 4 ? 0.4 : 1),
  );
  const { data, width } = evenLight(photo);
  expect([data[110 * width + 150], data[110 * width + 50]]).toEqual([255, 255]);
  expect(data[100 * width + 152]).toBeLessThan(60);
});

it('makes paper white and faint print dark, in the light and in the shadow', () => {
  const isInk = (x: number, y: number) => y % 20 < 6 && x % 10 < 4;
  // From bright on the left to dim on the right; the ink is only a little darker than its paper.
  const photo = paint(300, 200, (x, y) => (240 - x * 0.55) * (isInk(x, y) ? 0.6 : 1));
  const { data, width } = evenLight(photo);
  for (const x of [12, 152, 282]) {
    expect(data[100 * width + x]).toBeLessThan(60);
    expect(data[110 * width + x]).toBe(255);
  }
});
