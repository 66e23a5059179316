import { drawingOf, pictureOf } from '@/testing/grayImages';
import { findCells, stackCells } from './cells';

// Each sign stands for 4 × 4 pixels; letters are 8 signs high.
const receipt = pictureOf(
  `

  ### ### ###   ### ###                      ### ### ### ###
  ### ### ###   ### ###                      ### ### ### ###
  ### ### ###   ### ###                      ### ### ### ###
  ### ### ###   ### ###                      ### ### ### ###
  ### ### ###   ### ###                      ### ### ### ###
  ### ### ###   ### ###                      ### ### ### ###
  ### ### ###   ### ###                      ### ### ### ###
  ### ### ###   ### ###                      ### ### ### ###






  ##  ##  ##  ##  ##  ##  ##  ##  ##  ##  ##  ##  ##  ##  ##






  ######################
  ######################
  ######################
  ######################
  ######################
  ######################
  ######################
  ######################
  ######################
  ######################
  ######################
  ######################
  ######################
  ######################
  ######################
  ######################
  ######################
  ######################
                                        #
`,
  4,
);

it('finds words that belong together, and neither rules nor bar codes', () => {
  const boxes = findCells(receipt, 32).map(({ left, top, right, bottom }) => [left, top, right, bottom]);
  expect(boxes.sort(([a], [b]) => a! - b!)).toEqual([
    [8, 4, 92, 36],
    [180, 4, 240, 36],
  ]);
});

it('tells the gaps between the letters of a typewriter from those between words and columns', () => {
  const rows = [
    '  ###   ###   ###        ###   ###   ###',
    '  ###   ###   ###        ###   ###   ###',
    '  ###   ###   ###               ###   ###   ###',
  ];
  const page = pictureOf(`\n${rows.map((row) => `${row}\n`.repeat(8)).join('\n'.repeat(8))}`, 4);
  expect(findCells(page, 32)).toHaveLength(4);
});

it('takes a bold total for print, though it is as dark as a bar code', () => {
  const printed = (...rows: string[]) =>
    pictureOf(
      `\n${rows
        .map((row) => `  ${row.repeat(6)}\n`.repeat(2))
        .join('')
        .repeat(6)}`,
      3,
    );
  expect(findCells(printed('##### ', '## ## '), 32)).toHaveLength(1);
  expect(findCells(printed('## ## ', '## ## '), 32)).toEqual([]);
});

it('sets cells below each other and remembers where they stood', () => {
  const cells = findCells(receipt, 32);
  const { page, places } = stackCells(receipt, cells, 32);
  expect(page.width).toBeLessThan(130);
  expect(places).toHaveLength(2);
  for (const [n, { dx, dy }] of places.entries()) {
    const { left, top } = cells[n]!;
    // The first letter's corner, in the column and on the receipt.
    expect(page.data[(top - dy) * page.width + left - dx]).toBe(0);
    expect(page.data[(top - dy - 2) * page.width + left - dx]).toBe(255);
  }
  expect(
    drawingOf(page)
      .split('\n')
      .filter((row) => row.includes('#')),
  ).toHaveLength(64);
});
