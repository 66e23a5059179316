// Creates a small icon font that contains only the icons of the app. Runs before every build.
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import subsetFont from 'subset-font';

const root = fileURLToPath(new URL('..', import.meta.url));
const iconPackageFolder = join(
  root,
  'node_modules/@expo/vector-icons/build/vendor/react-native-vector-icons',
);
const fontFile = join(root, 'assets/fonts/icons.ttf');
const codePointsFile = join(root, 'src/design/iconGlyphs.json');

/** Returns all icon names that appear in the source code. */
export function findIconNames(folder, glyphs) {
  const iconNames = new Set();
  for (const file of readdirSync(folder, { recursive: true, encoding: 'utf8' })) {
    if (!/\.tsx?$/.test(file) || /\.test\./.test(file)) continue;
    for (const [, text] of readFileSync(join(folder, file), 'utf8').matchAll(/['"`]([a-z0-9-]+)(?=['"`])/g)) {
      if (Object.hasOwn(glyphs, text)) iconNames.add(text);
    }
  }
  return [...iconNames].sort();
}

const isUnchanged = (file, content) => existsSync(file) && readFileSync(file).equals(content);

/** Updates the icon font and the list of its characters. Returns the number of icons. */
export async function updateIcons(folder = join(root, 'src')) {
  const glyphs = JSON.parse(
    readFileSync(join(iconPackageFolder, 'glyphmaps/MaterialCommunityIcons.json'), 'utf8'),
  );
  const codePoints = Object.fromEntries(findIconNames(folder, glyphs).map((name) => [name, glyphs[name]]));
  const characters = String.fromCodePoint(...Object.values(codePoints));
  const font = await subsetFont(
    readFileSync(join(iconPackageFolder, 'Fonts/MaterialCommunityIcons.ttf')),
    characters,
  );
  const codePointsJson = Buffer.from(`${JSON.stringify(codePoints, null, 1)}\n`);
  if (!isUnchanged(fontFile, font)) writeFileSync(fontFile, font);
  if (!isUnchanged(codePointsFile, codePointsJson)) writeFileSync(codePointsFile, codePointsJson);
  return Object.keys(codePoints).length;
}

if (process.argv[1] === fileURLToPath(import.meta.url)) console.log(`${await updateIcons()} icons`);
