// Copies files that the browser loads separately from the app's bundle.
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { root } from './environment.mjs';

const sourceFilesByFolder = {
  'public/sqlite': [
    'node_modules/@sqlite.org/sqlite-wasm/dist/index.mjs',
    'node_modules/@sqlite.org/sqlite-wasm/dist/sqlite3.wasm',
  ],
  'public/reader': [
    'node_modules/tesseract.js/dist/worker.min.js',
    'node_modules/tesseract.js-core/tesseract-core-simd-lstm.js',
    'node_modules/tesseract.js-core/tesseract-core-simd-lstm.wasm',
    'node_modules/@tesseract.js-data/vie/4.0.0_best_int/vie.traineddata.gz',
  ],
  'public/licences': ['assets/fonts/OFL.txt', 'assets/fonts/Apache-2.0.txt'],
};

for (const [folder, files] of Object.entries(sourceFilesByFolder)) {
  mkdirSync(join(root, folder), { recursive: true });
  for (const file of files) {
    const copiedFile = join(root, folder, file.slice(file.lastIndexOf('/') + 1));
    const content = readFileSync(join(root, file));
    // Skips unchanged files, because a new modification time would start an unnecessary build.
    if (!existsSync(copiedFile) || !content.equals(readFileSync(copiedFile)))
      writeFileSync(copiedFile, content);
  }
}
