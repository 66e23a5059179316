import { cacheFolder, listFolder, writeText } from '@/src/platform/files';
import { removeOldCopies, shareText } from './sharedFiles';

test('copies for other apps, and of chosen files, go after a day or with the next one', async () => {
  await shareText('lan', 'a,b', 'csv', 'text/csv');
  await writeText(`${cacheFolder}DocumentPicker/1.tandry`, '');
  await writeText(`${cacheFolder}picked/photo.jpg`, '');
  await writeText(`${cacheFolder}tandry-receipt.jpg`, '');
  const left = async () => {
    const folders = [cacheFolder!, `${cacheFolder}DocumentPicker/`, `${cacheFolder}picked/`];
    return (await Promise.all(folders.map(listFolder))).flat().length;
  };
  await removeOldCopies();
  expect(await left()).toBe(4);
  await shareText('lan', 'a,b', 'csv', 'text/csv');
  expect(await left()).toBe(3);
  await removeOldCopies(Date.now() + 25 * 60 * 60 * 1000);
  expect(await left()).toBe(2);
});
