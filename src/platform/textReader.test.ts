import TextRecognition from '@react-native-ml-kit/text-recognition';
import { deleteFile } from './files';
import { editImage } from './images';
import { textReader } from './textReader';

jest.mock('@react-native-ml-kit/text-recognition', () => ({ recognize: jest.fn() }));
jest.mock('./files', () => ({ deleteFile: jest.fn() }));
jest.mock('./encryption', () => ({ randomUuid: () => 'photo' }));
jest.mock('./images', () => ({
  editImage: jest.fn(async () => ({ uri: 'file:///copy.jpg' })),
  getImageSize: async () => ({ width: 3000, height: 4000 }),
}));
const recognize = jest.mocked(TextRecognition.recognize);

/** A line of text that runs down the photo. */
const line = {
  text: 'Tổng cộng',
  frame: { left: 100, top: 200, width: 40, height: 300 },
  cornerPoints: [
    { x: 140, y: 200 },
    { x: 140, y: 500 },
    { x: 100, y: 500 },
    { x: 100, y: 200 },
  ] as const,
  elements: [{ text: 'Tổng', frame: { left: 100, top: 200, width: 40, height: 120 } }],
  recognizedLanguages: [],
};

beforeEach(async () => {
  recognize.mockReset().mockResolvedValue({
    text: line.text,
    blocks: [{ text: line.text, lines: [line], recognizedLanguages: [] }],
  });
  await textReader.open('file:///photo.jpg');
});

it('returns the position of each line of text', async () => {
  const { lines } = await textReader.inspect('photo', 1000);
  expect(lines).toEqual([
    {
      text: 'Tổng cộng',
      left: 100,
      top: 200,
      right: 140,
      bottom: 500,
      angle: 90,
      elements: [{ text: 'Tổng', left: 100, top: 200, right: 140, bottom: 320 }],
    },
  ]);
  expect(recognize).toHaveBeenCalledWith('file:///photo.jpg');
});

it('deletes the temporary copy of a photo after reading it', async () => {
  expect(await textReader.select('photo', 270)).toEqual({ width: 4000, height: 3000 });
  await textReader.crop('photo', 0, 500, 4000, 700, 1000);
  const part = { crop: { x: 0, y: 500, width: 4000, height: 700 } };
  expect(editImage).toHaveBeenLastCalledWith('file:///photo.jpg', [{ rotate: 270 }, part]);
  expect(recognize).toHaveBeenLastCalledWith('file:///copy.jpg');
  expect(deleteFile).toHaveBeenLastCalledWith('file:///copy.jpg');

  // The result doesn't include the additional 90 degrees by which direction() rotates the photo.
  expect((await textReader.direction('photo', 1000)).lines[0]?.angle).toBe(0);
});

it('stops reading a photo after the time limit', async () => {
  recognize.mockReturnValue(new Promise(() => {}));
  await expect(textReader.inspect('photo', 10)).rejects.toThrow('OCR_TIMEOUT');
});
