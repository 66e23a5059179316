// Files that the browser loads beside the app's own script, since the bundler cannot take them in.
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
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
  mkdirSync(join(root, folder), { recursive: true });
  for (const file of files) {
    const copy = join(root, folder, file.slice(file.lastIndexOf('/') + 1));
    const content = readFileSync(join(root, 'node_modules', file));
    // Writing an unchanged file would tell the build that there is something to do.
    if (!existsSync(copy) || !content.equals(readFileSync(copy))) writeFileSync(copy, content);
  }
}
