// Files that the browser loads beside the app's own script, since the bundler cannot take them in.
import { cpSync } from 'node:fs';
import { join } from 'node:path';
import { root } from './environment.mjs';
import { updateIcons } from './icons.mjs';

updateIcons();

const assets = {
  'public/sqlite': ['@sqlite.org/sqlite-wasm/dist/index.mjs', '@sqlite.org/sqlite-wasm/dist/sqlite3.wasm'],
  'public/reader': [
    'tesseract.js/dist/worker.min.js',
    'tesseract.js-core/tesseract-core-simd-lstm.js',
    'tesseract.js-core/tesseract-core-simd-lstm.wasm',
    '@tesseract.js-data/vie/4.0.0_best_int/vie.traineddata.gz',
  ],
};

for (const [folder, files] of Object.entries(assets)) {
  for (const file of files) {
    const name = file.slice(file.lastIndexOf('/') + 1);
    // An unchanged file keeps its time, by which the build knows whether there is anything to do.
    cpSync(join(root, 'node_modules', file), join(root, folder, name), { preserveTimestamps: true });
  }
}
