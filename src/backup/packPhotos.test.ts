import { packPhotos } from './packPhotos';

const createPhoto = (day: string, megabytes: number | null) => ({
  titleAndDate: { title: `Photo of ${day}`, date: `2026-03-${day}` },
  read: jest.fn(async () =>
    megabytes === null ? null : { base64: 'A'.repeat((megabytes * 4_000_000) / 3) },
  ),
});

const pack = async (photos: ReturnType<typeof createPhoto>[], records = {}, isConfirmed = true) => {
  const packed = await packPhotos(photos, records, async () => isConfirmed);
  return packed && { isIncluded: packed.photoContents.map(Boolean), skippedCount: packed.skippedPhotoCount };
};

test('adds the newest photos to a backup first', async () => {
  const days = ['02', '07', '04', '06', '05', '03', '01'];
  const photos = days.map((day) => createPhoto(day, day === '03' ? 15 : 9));
  expect(await pack(photos)).toEqual({
    isIncluded: [false, true, true, true, true, false, false],
    skippedCount: 3,
  });
  expect(photos[0]!.read).not.toHaveBeenCalled();
  // The records leave no space for photos.
  expect(await pack([createPhoto('01', 9)], { note: 'x'.repeat(61_000_000) })).toEqual({
    isIncluded: [false],
    skippedCount: 1,
  });
});

test('asks the user before creating a backup without some photos', async () => {
  const photos = [createPhoto('01', 3), createPhoto('02', null), createPhoto('03', 3)];
  expect(await pack(photos)).toEqual({ isIncluded: [true, false, true], skippedCount: 0 });
  expect(await pack(photos, {}, false)).toBeNull();
});
