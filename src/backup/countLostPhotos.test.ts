import { countLostPhotos } from './countLostPhotos';

const currentIds = new Set(['phở', 'bún', 'nhẫn']);
const createRecord = (id: string, hasPhoto: boolean) => ({ id, hasPhoto });

test.each([
  ['the backup contains all photos', ['phở', 'bún', 'nhẫn'].map((id) => createRecord(id, true)), 0],
  [
    'the backup contains a record without its photo',
    [createRecord('phở', true), createRecord('bún', false), createRecord('nhẫn', true)],
    0,
  ],
  [
    "the backup doesn't contain a record with a photo",
    [createRecord('phở', true), createRecord('bún', false)],
    1,
  ],
  [
    'the backup contains more photos, but of other records',
    ['a', 'b', 'c', 'd'].map((id) => createRecord(id, true)),
    0,
  ],
])('counts the photos that a restore deletes if %s', (_, records, lostCount) =>
  expect(countLostPhotos(currentIds, records)).toBe(lostCount),
);
