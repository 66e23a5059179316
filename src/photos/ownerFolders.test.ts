import { ownerFolder } from './ownerFolders';

test('returns the folder of an owner, and rejects an invalid owner id', () => {
  expect(ownerFolder('file:///data/files', 'capture', 'lan')).toBe('file:///data/files/capture-drafts/lan/');
  expect(() => ownerFolder('file:///data/', 'receipt', '../minh')).toThrow('Invalid receipt owner');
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
  expect(() => ownerFolder(root, 'capture', 'lan')).toThrow('Invalid capture directory root');
});
