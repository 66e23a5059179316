import { drawingOf, paint, pictureOf } from '@/testing/greyPictures';
import { emptyZeros } from './emptyZeros';
import { eraseRules } from './eraseRules';
import { evenLight } from './evenLight';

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
  expect(drawingOf(emptyZeros(number, 20))).toBe(empty);
});

it('erases the rules of a table, but no letter', () => {
  const table = pictureOf(`

  ##########################


     ###  ##
     ###  ##

`);
  expect(drawingOf(eraseRules(table, 5)).split(/\n */).join('')).toBe('###  #####  ##');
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
