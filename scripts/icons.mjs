// Reduces the icon font to the icons that the app uses: about 20 kB instead of 1.3 MB. Runs before every build, and
// only writes changed files.
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import subsetFont from 'subset-font';

const root = fileURLToPath(new URL('..', import.meta.url));
const iconPackage = join(root, 'node_modules/@expo/vector-icons/build/vendor/react-native-vector-icons');
const fontFile = join(root, 'assets/fonts/icons.ttf');
const listFile = join(root, 'src/design/iconGlyphs.json');

/** Finds all texts in the source code that are also names of icons. A few unused icons do no harm. */
export function findIconNames(folder, glyphs) {
  const names = new Set();
  for (const file of readdirSync(folder, { recursive: true, encoding: 'utf8' })) {
    if (!/\.tsx?$/.test(file) || /\.test\./.test(file)) continue;
    for (const [, text] of readFileSync(join(folder, file), 'utf8').matchAll(/['"`]([a-z0-9-]+)(?=['"`])/g)) {
      if (Object.hasOwn(glyphs, text)) names.add(text);
    }
  }
  return [...names].sort();
}

const isUnchanged = (file, content) => existsSync(file) && readFileSync(file).equals(content);

/** Updates the icon font and the list of its code points. Returns the number of icons. */
export async function updateIcons(folder = join(root, 'src')) {
  const glyphs = JSON.parse(readFileSync(join(iconPackage, 'glyphmaps/MaterialCommunityIcons.json'), 'utf8'));
  const codePoints = Object.fromEntries(findIconNames(folder, glyphs).map((name) => [name, glyphs[name]]));
  const characters = String.fromCodePoint(...Object.values(codePoints));
  const font = await subsetFont(
    readFileSync(join(iconPackage, 'Fonts/MaterialCommunityIcons.ttf')),
    characters,
  );
  const list = Buffer.from(`${JSON.stringify(codePoints, null, 1)}\n`);
  if (!isUnchanged(fontFile, font)) writeFileSync(fontFile, font);
  if (!isUnchanged(listFile, list)) writeFileSync(listFile, list);
  return Object.keys(codePoints).length;
}

if (process.argv[1] === fileURLToPath(import.meta.url)) console.log(`${await updateIcons()} icons`);
