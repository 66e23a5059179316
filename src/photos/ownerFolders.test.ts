import { getOwnerFolder } from './ownerFolders';

test('returns the photo folder of an owner, and rejects an invalid owner id', () => {
  expect(getOwnerFolder('file:///data/files', 'capture', 'lan')).toBe(
    'file:///data/files/capture-drafts/lan/',
  );
  expect(() => getOwnerFolder('file:///data/', 'receipt', '../minh')).toThrow('Invalid receipt owner');
});

test.each([
  null,
  '',
  'data/files/',
  'https://tandry.vn/',
  'file://server/data/',
  'file:///data/../files/',
  'file:///data/?files/',
  'file:///data/#/',
  'file:///data/%2E%2e/',
  'file:///data%2Ffiles/',
  'file:///data\\files/',
])('rejects %s as a root folder', (root) => {
  expect(() => getOwnerFolder(root, 'capture', 'lan')).toThrow('Invalid capture directory root');
});
