import type { PhotoLayout } from './findPage';
import { photoReader } from './photoReader';
import { readCells } from './readCells';

jest.mock('../files', () => ({ readBytes: async () => new Uint8Array() }));
jest.mock('./recognizers', () => ({}));
jest.mock('./readCells', () => ({ readCells: jest.fn() }));
jest.mock('./findPage', () => {
  const { quarterTurned } = jest.requireActual('./findPage');
  const lying = { upright: 0, width: 90, height: 50, corners: [] } as unknown as PhotoLayout;
  const pageOf = (layout: PhotoLayout) => ({ layout, page: { ...layout, data: new Uint8Array(4500) } });
  return {
    quarterTurned,
    findPage: () => pageOf(lying),
    quarterTurnedPage: (_: ImageBitmap, layout: PhotoLayout) => pageOf(quarterTurned(layout)),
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

it.each([
  ['make no sense', line('Lưu mm ri', 0.4)],
  ['are single letters', line('O C m', 0.9)],
])('reads a page the other way when its words %s', async (_, nonsense) => {
  Object.assign(globalThis, { createImageBitmap: async () => ({ close() {} }) });
  jest
    .mocked(readCells)
    .mockImplementation(async ({ width }) => [width === 50 ? line('Tổng cộng', 0.95) : nonsense]);
  const { id } = await photoReader.open('file:///photo.jpg');
  const { lines, width } = await photoReader.inspect(id, 1000);
  expect(lines).toMatchObject([{ text: 'Tổng cộng', angle: 270 }]);
  // Still told as the photo was taken.
  expect(width).toBe(90);
});
