/*
 * Checks the fallback for unknown picture ids, and the order and translated names of the pictures
 * offered for budgets.
 */
import { translator } from '@/src/i18n/translator';
import { paperArtOptions, resolvePaperAsset } from './paperAssets';

// "spaceship" stands for an id that this app doesn't know, and "toString" for an inherited object
// property.
test.each([
  ['vehicle', 'vehicle'],
  ['', 'shopping'],
  ['toString', 'shopping'],
  ['spaceship', 'shopping'],
])('the stored id "%s" selects the picture "%s"', (id, expected) =>
  expect(resolvePaperAsset(id)).toBe(expected),
);

test('offers 26 pictures for budgets', () => {
  const ids = paperArtOptions.map(({ id }) => id);
  expect(ids.join(' ')).toBe(
    'shopping home health gift monthCloseScene receiptV2 bloom food transport leisure beauty bills cafe ' +
      'education fitness gaming groceries music pet salary bonus investment savings security travel vehicle',
  );
  const [vi, en] = [translator('overview', 'vi'), translator('overview', 'en')];
  // A label that comes back unchanged counts as untranslated, in either language.
  const nameless = paperArtOptions.filter(({ label }) => vi(label) === label || en(label) === label);
  expect(nameless).toEqual([]);
});
