import { cacheFolder, writeBytes } from '@/src/platform/files';
import { aKeepsake } from '@/testing/records';
import { waitUntil } from '@/testing/waitUntil';
import { uploadPhoto } from './cloudPhotos';
import { saveKeepsake } from './keepsakeStore';

const mockArrivals: (() => void)[] = [];
const mockUpload = () =>
  new Promise((resolve) => {
    mockArrivals.push(() => resolve({ error: null }));
  });
jest.mock('@/src/session/supabase', () => ({
  supabase: async () => ({ storage: { from: () => ({ upload: mockUpload }) } }),
}));

test('a photo that arrived after nobody waited for it any more is sent again only once it is picked anew', async () => {
  const picked = `${cacheFolder}ring.jpg`;
  await writeBytes(picked, Uint8Array.from([0xff, 0xd8, 0xff, 1]));
  const save = () => saveKeepsake({ ...aKeepsake({ id: 'ring' }), pickedPhotoUri: picked });
  const ring = await save();
  const upload = () => uploadPhoto(ring, ring.photoUri!, null);
  jest.useFakeTimers({ advanceTimers: true });
  const first = expect(upload()).rejects.toThrow('Timed out');
  await waitUntil(() => mockArrivals.length === 1);
  jest.advanceTimersByTime(60_000);
  await first;
  mockArrivals[0]!();
  expect(await upload()).toMatchObject({ path: expect.stringContaining('ring') });
  expect(mockArrivals).toHaveLength(1);

  const anew = await save();
  const second = uploadPhoto(anew, anew.photoUri!, null);
  await waitUntil(() => mockArrivals.length === 2);
  mockArrivals[1]!();
  await second;
});
