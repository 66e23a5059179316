import { ownerFolder } from './ownerFolders';

test('an owner has one folder, wherever the app keeps its documents', () => {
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
])('%s is no folder to erase in', (root) => {
  expect(() => ownerFolder(root, 'capture', 'lan')).toThrow('Invalid capture directory root');
});
