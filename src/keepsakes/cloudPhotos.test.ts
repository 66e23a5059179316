import { cacheFolder, writeBytes } from '@/src/platform/files';
import { aKeepsake } from '@/testing/records';
import { waitUntil } from '@/testing/waitUntil';
import { uploadPhoto } from './cloudPhotos';
import { saveKeepsake } from './keepsakeStore';

const mockFinishUpload: (() => void)[] = [];
const mockUpload = () =>
  new Promise((resolve) => {
    mockFinishUpload.push(() => resolve({ error: null }));
  });
jest.mock('@/src/session/supabase', () => ({
  supabase: async () => ({ storage: { from: () => ({ upload: mockUpload }) } }),
}));

test("doesn't upload the same photo twice after a timeout", async () => {
  const picked = `${cacheFolder}ring.jpg`;
  await writeBytes(picked, Uint8Array.from([0xff, 0xd8, 0xff, 1]));
  const save = () => saveKeepsake({ ...aKeepsake({ id: 'ring' }), pickedPhotoUri: picked });
  const ring = await save();
  const upload = () => uploadPhoto(ring, ring.photoUri!, null);
  jest.useFakeTimers({ advanceTimers: true });
  const first = expect(upload()).rejects.toThrow('Timed out');
  await waitUntil(() => mockFinishUpload.length === 1);
  jest.advanceTimersByTime(60_000);
  await first;
  mockFinishUpload[0]!();
  expect(await upload()).toMatchObject({ serverPath: expect.stringContaining('ring') });
  expect(mockFinishUpload).toHaveLength(1);

  const savedAgain = await save();
  const second = uploadPhoto(savedAgain, savedAgain.photoUri!, null);
  await waitUntil(() => mockFinishUpload.length === 2);
  mockFinishUpload[1]!();
  await second;
});
