/*
 * Checks that a photo whose first reading is poor is read again sideways, and that the result is
 * still reported in the photo's own orientation. Page finding and text recognition are mocked, so
 * only the choice between rotations is tested.
 */
import type { PageLayout } from './findPage';
import { photoReader } from './photoReader';
import { readCells } from './readCells';

jest.mock('../files', () => ({ readBytes: async () => new Uint8Array() }));
jest.mock('./recognizers', () => ({}));
jest.mock('./readCells', () => ({ readCells: jest.fn() }));
jest.mock('./findPage', () => {
  const { rotateLayout } = jest.requireActual('./findPage');
  const sidewaysLayout = { uprightRotation: 0, width: 90, height: 50, corners: [] } as unknown as PageLayout;
  // 4500 is 90 * 50, so the pixel count fits the page in both orientations.
  const pageOf = (layout: PageLayout) => ({ layout, page: { ...layout, data: new Uint8Array(4500) } });
  return {
    rotateLayout,
    findPage: () => pageOf(sidewaysLayout),
    rotatePage: (_: ImageBitmap, layout: PageLayout) => pageOf(rotateLayout(layout)),
  };
});

const place = { left: 10, top: 10, right: 40, bottom: 20 };
const line = (text: string, confidence: number) => ({
  text,
  confidence,
  angle: 0,
  ...place,
  elements: text.split(' ').map((word) => ({ text: word, confidence, ...place })),
});

// The first case fails through its low confidence. The second has 0.9, but more than half of its
// words are single letters, which counts as 0.
it.each([
  ['uncertain words', line('Lưu mm ri', 0.4)],
  ['single letters', line('O C m', 0.9)],
])('rotates a photo if its text is unreadable: %s', async (_, unclearLine) => {
  Object.assign(globalThis, { createImageBitmap: async () => ({ close() {} }) });
  // Only pages turned sideways are 50 wide, and the strips cut from them keep that width. The mock
  // can therefore recognize the right orientation by width alone.
  jest
    .mocked(readCells)
    .mockImplementation(async ({ width }) => [width === 50 ? line('Tổng cộng', 0.95) : unclearLine]);
  const { id } = await photoReader.open('file:///photo.jpg');
  const { lines, width } = await photoReader.inspect(id, 1000);
  expect(lines).toMatchObject([{ text: 'Tổng cộng', angle: 270 }]);
  // The result still uses the orientation of the original photo.
  expect(width).toBe(90);
});
