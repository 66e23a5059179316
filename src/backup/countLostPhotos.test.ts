import { countLostPhotos } from './countLostPhotos';

const currentIds = new Set(['phở', 'bún', 'nhẫn']);
const createRecord = (id: string, hasPhoto: boolean) => ({ id, hasPhoto });

test.each([
  ['all photos are in the backup', ['phở', 'bún', 'nhẫn'].map((id) => createRecord(id, true)), 0],
  [
    'a record has no photo in the backup',
    [createRecord('phở', true), createRecord('bún', false), createRecord('nhẫn', true)],
    0,
  ],
  ['a record is missing in the backup', [createRecord('phở', true), createRecord('bún', false)], 1],
  ['the backup has photos of other records', ['a', 'b', 'c', 'd'].map((id) => createRecord(id, true)), 0],
])('counts the photos that a restore would delete: %s', (_, records, lostCount) =>
  expect(countLostPhotos(currentIds, records)).toBe(lostCount),
);
