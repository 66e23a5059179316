import { packPhotos } from './packPhotos';

const photoOf = (day: string, megabytes: number | null) => ({
  of: { title: `Photo of ${day}`, date: `2026-03-${day}` },
  read: jest.fn(async () =>
    megabytes === null ? null : { base64: 'A'.repeat((megabytes * 4_000_000) / 3) },
  ),
});

const packedOf = async (photos: ReturnType<typeof photoOf>[], records = {}, goOn = true) => {
  const packed = await packPhotos(photos, records, async () => goOn);
  return packed && { fits: packed.contents.map(Boolean), leftOut: packed.leftOut };
};

test('the newest photos go first, until there is no more room', async () => {
  const days = ['02', '07', '04', '06', '05', '03', '01'];
  const photos = days.map((day) => photoOf(day, day === '03' ? 15 : 9));
  expect(await packedOf(photos)).toEqual({
    fits: [false, true, true, true, true, false, false],
    leftOut: 3,
  });
  expect(photos[0]!.read).not.toHaveBeenCalled();
  // Records are what a backup is for.
  expect(await packedOf([photoOf('01', 9)], { note: 'x'.repeat(61_000_000) })).toEqual({
    fits: [false],
    leftOut: 1,
  });
});

test('what can’t be read is left out only by a person who wants that', async () => {
  const photos = [photoOf('01', 3), photoOf('02', null), photoOf('03', 3)];
  expect(await packedOf(photos)).toEqual({ fits: [true, false, true], leftOut: 0 });
  expect(await packedOf(photos, {}, false)).toBeNull();
});
