import TextRecognition from '@react-native-ml-kit/text-recognition';
import { ImageManipulator } from 'expo-image-manipulator';
import { editImage, getImageSize } from './images';
import { textReader } from './textReader';

jest.mock('./files', () => ({ deleteFile: jest.fn() }));
jest.mock('./encryption', () => ({ randomUuid: () => 'photo' }));
jest.mock('@react-native-ml-kit/text-recognition', () => ({ recognize: jest.fn() }));
jest.mock('expo-image-manipulator', () => ({ ImageManipulator: { manipulate: jest.fn() }, SaveFormat: {} }));

it('opens one photo at a time, whatever is wanted of them', async () => {
  const open = new Set<string>();
  let most = 0;
  const opened = (uri: string) => {
    open.add(uri);
    most = Math.max(most, open.size);
    return { release: () => open.delete(uri) };
  };
  jest.mocked(ImageManipulator.manipulate).mockImplementation((uri) => {
    const context = opened(uri as string);
    const image = { width: 8160, height: 6120, saveAsync: async () => ({ uri: 'copy.jpg' }), release() {} };
    return { ...context, rotate() {}, renderAsync: async () => image } as never;
  });
  jest.mocked(TextRecognition.recognize).mockImplementation(async (uri) => {
    const photo = opened(`recognised ${uri}`);
    await new Promise(setImmediate);
    photo.release();
    return { text: '', blocks: [] };
  });

  const { id } = await textReader.open('a.jpg');
  const readings = [textReader.inspect(id, 1000), textReader.direction(id, 1000)];
  await Promise.all([...readings, getImageSize('b.jpg'), editImage('c.jpg', [{ rotate: 90 }])]);
  expect(most).toBe(1);
});
