import { cacheFolder, listFolder, writeText } from '@/src/platform/files';
import { deleteOldTemporaryFiles, shareText } from './sharedFiles';

test('deletes old temporary files', async () => {
  await shareText('lan', 'a,b', 'csv', 'text/csv');
  await writeText(`${cacheFolder}DocumentPicker/1.tandry`, '');
  await writeText(`${cacheFolder}picked/photo.jpg`, '');
  await writeText(`${cacheFolder}tandry-receipt.jpg`, '');
  const countFiles = async () => {
    const folders = [cacheFolder!, `${cacheFolder}DocumentPicker/`, `${cacheFolder}picked/`];
    return (await Promise.all(folders.map(listFolder))).flat().length;
  };
  await deleteOldTemporaryFiles();
  expect(await countFiles()).toBe(4);
  await shareText('lan', 'a,b', 'csv', 'text/csv');
  expect(await countFiles()).toBe(3);
  await deleteOldTemporaryFiles(Date.now() + 25 * 60 * 60 * 1000);
  expect(await countFiles()).toBe(2);
});
