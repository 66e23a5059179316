import { sha256, toHex } from '@/src/platform/encryption';
import { documentsFolder, readText, writeBytes } from '@/src/platform/files';
import { textReader } from '@/src/platform/textReader';
import { photoTexts } from '@/testing/platform/textReader';
import { wipePhone } from '@/testing/testPhone';
import { qaEnabled, readCorpusPhoto, runCorpus, validManifest, writeCorpusResult } from './qaCorpus';

test('shows the test page only in the test version of the app', () => {
  const [id, folder] = ['app.tandry.qa', 'file:///data/user/0/app.tandry.qa/files/'];
  expect([qaEnabled(true, id, folder), qaEnabled(true, id, 'file:///data/data/app.tandry.qa/files')]).toEqual(
    [true, true],
  );
  expect([
    qaEnabled(false, id, folder),
    qaEnabled(true, 'app.tandry', folder),
    qaEnabled(true, id, 'file:///data/user/0/app.tandry/files/'),
    qaEnabled(true, id, null),
  ]).toEqual([false, false, false, false]);
});

test('accepts only a list of 40 different photos', () => {
  const entry = (_: unknown, at: number) => ({ name: 'Phở', file: `${10 + at}.JPG`, sha256: 'a'.repeat(64) });
  const manifest = Array.from({ length: 40 }, entry);
  expect(validManifest(manifest)).toBe(true);
  for (const wrong of [{ file: '11.JPG' }, { file: '1.jpg' }, { sha256: 'A'.repeat(64) }, { name: 7 }]) {
    expect(validManifest([{ ...manifest[0], ...wrong }, ...manifest.slice(1)])).toBe(false);
  }
  expect([validManifest(manifest.slice(1)), validManifest({})]).toEqual([false, false]);
});

test('tests the other photos even if one photo causes an error', async () => {
  wipePhone();
  const folder = `${documentsFolder}qa-ocr/`;
  const photo = new Uint8Array([1, 2]);
  for (const name of ['01.jpg', '02.jpg']) await writeBytes(`${folder}inputs/${name}`, photo);
  const hash = toHex(await sha256(photo));
  photoTexts.set(`${folder}inputs/02.jpg`, { width: 10, height: 10, lines: [] });
  jest.spyOn(textReader, 'direction').mockRejectedValue(new Error('OCR_TIMEOUT'));

  await runCorpus(
    [
      { name: 'changed', file: '01.jpg', sha256: 'a'.repeat(64) },
      { name: 'slow', file: '02.jpg', sha256: hash },
    ],
    (entry) => readCorpusPhoto(folder, entry),
    (result) => writeCorpusResult(folder, result),
  );
  const results = await Promise.all(
    ['01', '02'].map(async (name) => JSON.parse(await readText(`${folder}results/${name}.jpg.json`))),
  );
  expect(results).toMatchObject([
    { name: 'changed', error: `SHA256 mismatch: ${hash}`, appVersion: '1.0.0' },
    { name: 'slow', error: 'OCR_TIMEOUT', inputSha256: hash, samples: [{ operation: 'inspect' }] },
  ]);
  expect(results[0].samples).toBeUndefined();
});
