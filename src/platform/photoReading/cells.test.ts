import { imageFromText, textFromImage } from '@/testing/grayImages';
import { findCells, stackCells } from './cells';

// Each character stands for 4 × 4 pixels. Letters are 8 characters high.
const receipt = imageFromText(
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

it('finds groups of words on a receipt, and ignores ruled lines and bar codes', () => {
  const boxes = findCells(receipt, 32).map(({ left, top, right, bottom }) => [left, top, right, bottom]);
  expect(boxes.sort(([a], [b]) => a! - b!)).toEqual([
    [8, 4, 92, 36],
    [180, 4, 240, 36],
  ]);
});

it('splits a line of text where a new column starts, but not between letters or words', () => {
  const rows = [
    '  ###   ###   ###        ###   ###   ###',
    '  ###   ###   ###        ###   ###   ###',
    '  ###   ###   ###               ###   ###   ###',
  ];
  const page = imageFromText(`\n${rows.map((row) => `${row}\n`.repeat(8)).join('\n'.repeat(8))}`, 4);
  expect(findCells(page, 32)).toHaveLength(4);
});

it('recognizes a bold total as text, although it is as dark as a bar code', () => {
  const createPage = (...rows: string[]) =>
    imageFromText(
      `\n${rows
        .map((row) => `  ${row.repeat(6)}\n`.repeat(2))
        .join('')
        .repeat(6)}`,
      3,
    );
  expect(findCells(createPage('##### ', '## ## '), 32)).toHaveLength(1);
  expect(findCells(createPage('## ## ', '## ## '), 32)).toEqual([]);
});

it('copies groups of words into one column, and returns their original positions', () => {
  const cells = findCells(receipt, 32);
  const { page, positions } = stackCells(receipt, cells, 32);
  expect(page.width).toBeLessThan(130);
  expect(positions).toHaveLength(2);
  for (const [n, { offsetX, offsetY }] of positions.entries()) {
    const { left, top } = cells[n]!;
    // This pixel is the top left corner of the first letter.
    expect(page.data[(top - offsetY) * page.width + left - offsetX]).toBe(0);
    expect(page.data[(top - offsetY - 2) * page.width + left - offsetX]).toBe(255);
  }
  expect(
    textFromImage(page)
      .split('\n')
      .filter((row) => row.includes('#')),
  ).toHaveLength(64);
});
