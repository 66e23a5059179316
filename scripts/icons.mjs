// Reduces the icon font to the glyphs that the app names: about 20 kB instead of 1.3 MB.
// Runs before every build, and writes only what has changed.
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import subsetFont from 'subset-font';

const root = fileURLToPath(new URL('..', import.meta.url));
const fullSet = join(root, 'node_modules/@expo/vector-icons/build/vendor/react-native-vector-icons');
const fontFile = join(root, 'assets/fonts/icons.ttf');
const listFile = join(root, 'src/design/iconGlyphs.json');

/** Every text in the source that happens to be a glyph's name; a few too many do no harm. */
export function iconNamesIn(folder, glyphs) {
  const names = new Set();
  for (const file of readdirSync(folder, { recursive: true, encoding: 'utf8' })) {
    if (!/\.tsx?$/.test(file) || /\.test\./.test(file)) continue;
    for (const [, text] of readFileSync(join(folder, file), 'utf8').matchAll(/['"`]([a-z0-9-]+)(?=['"`])/g)) {
      if (Object.hasOwn(glyphs, text)) names.add(text);
    }
  }
  return [...names].sort();
}

const unchanged = (file, content) => existsSync(file) && readFileSync(file).equals(content);

/** Updates the icon font and its list of code points to the icons that the source names. Returns their number. */
export async function updateIcons(folder = join(root, 'src')) {
  const glyphs = JSON.parse(readFileSync(join(fullSet, 'glyphmaps/MaterialCommunityIcons.json'), 'utf8'));
  const codes = Object.fromEntries(iconNamesIn(folder, glyphs).map((name) => [name, glyphs[name]]));
  const characters = String.fromCodePoint(...Object.values(codes));
  const font = await subsetFont(readFileSync(join(fullSet, 'Fonts/MaterialCommunityIcons.ttf')), characters);
  const list = Buffer.from(`${JSON.stringify(codes, null, 1)}\n`);
  if (!unchanged(fontFile, font)) writeFileSync(fontFile, font);
  if (!unchanged(listFile, list)) writeFileSync(listFile, list);
  return Object.keys(codes).length;
}

if (process.argv[1] === fileURLToPath(import.meta.url)) console.log(`${await updateIcons()} icons`);
