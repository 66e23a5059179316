/*
 * Checks which drawn shapes become cells, and where those cells land in the stacked column. Pages
 * are drawn as text and scaled up, so expected pixel positions are character positions times the
 * scale. The first and last tests share one receipt, which also holds dashes, a solid block and a
 * dot that must not become cells.
 */
import { convertImageToText, createImageFromText } from '@/testing/grayImages';
import { findCells, stackCells } from './cells';

// Each character stands for 4 × 4 pixels. Letters are 8 characters high.
const receipt = createImageFromText(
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

it('finds the words on a photo of a receipt', () => {
  const boxes = findCells(receipt, 32).map(({ left, top, right, bottom }) => [left, top, right, bottom]);
  // The first group covers characters 2 to 22, so it reaches from 2 × 4 = 8 to 23 × 4 = 92. The
  // dashes are too low for letters and 24 pixels away from any word, and the block is dense and
  // uniform.
  expect(boxes.sort(([a], [b]) => a! - b!)).toEqual([
    [8, 4, 92, 36],
    [180, 4, 240, 36],
  ]);
});

it('finds the columns of a receipt', () => {
  const rows = [
    '  ###   ###   ###        ###   ###   ###',
    '  ###   ###   ###        ###   ###   ###',
    '  ###   ###   ###               ###   ###   ###',
  ];
  const page = createImageFromText(`\n${rows.map((row) => `${row}\n`.repeat(8)).join('\n'.repeat(8))}`, 4);
  // The usual word gap is 32 pixels here, so gaps up to 32 + 16 = 48 are joined. The first two
  // rows become one cell each, but the 60 pixel gap splits the third row in two.
  expect(findCells(page, 32)).toHaveLength(4);
});

it('recognizes bold text on a receipt', () => {
  const createPage = (...rows: string[]) =>
    createImageFromText(
      `\n${rows
        .map((row) => `  ${row.repeat(6)}\n`.repeat(2))
        .join('')
        .repeat(6)}`,
      3,
    );
  // Both pages are equally tall and more than 40% dark, so only the change from row to row tells
  // bold text from bars.
  expect(findCells(createPage('##### ', '## ## '), 32)).toHaveLength(1);
  expect(findCells(createPage('## ## ', '## ## '), 32)).toEqual([]);
});

it('remembers where each word was on the receipt', () => {
  const cells = findCells(receipt, 32);
  const { page, cellPositions } = stackCells(receipt, cells, 32);
  // The widest cell has 84 pixels, and two margins of 16 make 116.
  expect(page.width).toBeLessThan(130);
  expect(cellPositions).toHaveLength(2);
  for (const [n, { pageOffsetX, pageOffsetY }] of cellPositions.entries()) {
    const { left, top } = cells[n]!;
    // This pixel is the top left corner of the first letter.
    expect(page.data[(top - pageOffsetY) * page.width + left - pageOffsetX]).toBe(0);
    expect(page.data[(top - pageOffsetY - 2) * page.width + left - pageOffsetX]).toBe(255);
  }
  // Two cells with 32 pixel rows each make 64 rows with ink.
  expect(
    convertImageToText(page)
      .split('\n')
      .filter((row) => row.includes('#')),
  ).toHaveLength(64);
});
