import { getOwnerFolder } from './ownerFolders';

test('uses a separate photo folder for each user', () => {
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
])('rejects an invalid photo folder: "%s"', (root) => {
  expect(() => getOwnerFolder(root, 'capture', 'lan')).toThrow('Invalid capture directory root');
});
