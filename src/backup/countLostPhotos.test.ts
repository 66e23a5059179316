import { countPhotosGone } from './countLostPhotos';

const held = new Set(['phở', 'bún', 'nhẫn']);
const place = (id: string, hasPhoto: boolean) => ({ id, hasPhoto });

test.each([
  ['all come back', ['phở', 'bún', 'nhẫn'].map((id) => place(id, true)), 0],
  ['a record without its photo keeps it', [place('phở', true), place('bún', false), place('nhẫn', true)], 0],
  ['a photo goes with its record', [place('phở', true), place('bún', false)], 1],
  ['as many come under other names', ['a', 'b', 'c', 'd'].map((id) => place(id, true)), 0],
])('%s', (_, places, gone) => expect(countPhotosGone(held, places)).toBe(gone));
