import TextRecognition from '@react-native-ml-kit/text-recognition';
import { ImageManipulator } from 'expo-image-manipulator';
import { editImage, getImageSize } from './images';
import { textReader } from './textReader';

jest.mock('./files', () => ({ deleteFile: jest.fn() }));
jest.mock('./encryption', () => ({ randomUuid: () => 'photo' }));
jest.mock('@react-native-ml-kit/text-recognition', () => ({ recognize: jest.fn() }));
jest.mock('expo-image-manipulator', () => ({ ImageManipulator: { manipulate: jest.fn() }, SaveFormat: {} }));

it('keeps only one photo in memory at a time', async () => {
  const openPhotos = new Set<string>();
  let maxOpenPhotos = 0;
  const openPhoto = (uri: string) => {
    openPhotos.add(uri);
    maxOpenPhotos = Math.max(maxOpenPhotos, openPhotos.size);
    return { release: () => openPhotos.delete(uri) };
  };
  jest.mocked(ImageManipulator.manipulate).mockImplementation((uri) => {
    const context = openPhoto(uri as string);
    const image = { width: 8160, height: 6120, saveAsync: async () => ({ uri: 'copy.jpg' }), release() {} };
    return { ...context, rotate() {}, renderAsync: async () => image } as never;
  });
  jest.mocked(TextRecognition.recognize).mockImplementation(async (uri) => {
    const photo = openPhoto(`recognized ${uri}`);
    await new Promise(setImmediate);
    photo.release();
    return { text: '', blocks: [] };
  });

  const { id } = await textReader.open('a.jpg');
  const reads = [textReader.inspect(id, 1000), textReader.direction(id, 1000)];
  await Promise.all([...reads, getImageSize('b.jpg'), editImage('c.jpg', [{ rotate: 90 }])]);
  expect(maxOpenPhotos).toBe(1);
});
