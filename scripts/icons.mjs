// Cuts the icon font down to the glyphs that the app names: some 50 kB instead of 1.3 MB.
// Runs before every build, and writes only what has changed.
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('..', import.meta.url));
const fullSet = join(root, 'node_modules/@expo/vector-icons/build/vendor/react-native-vector-icons');
const fontFile = join(root, 'assets/fonts/icons.ttf');
const listFile = join(root, 'src/design/iconGlyphs.json');

/** The glyphs of the small font follow each other from here on, in a range that Unicode leaves to fonts. */
const firstCode = 0xe000;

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

/** A TrueType font with the given code points only, renumbered from `firstCode`. */
export function cutFont(font, codes) {
  const tables = readTables(font);
  const glyphOf = readCodes(tables.cmap);
  const longOffsets = tables.head.readInt16BE(50) === 1;
  const offset = (glyph) =>
    longOffsets ? tables.loca.readUInt32BE(glyph * 4) : tables.loca.readUInt16BE(glyph * 2) * 2;
  const metricCount = tables.hhea.readUInt16BE(34);

  // Glyph 0 is what a font shows for a missing character.
  const kept = [0, ...codes.map((code) => glyphOf.get(code) ?? 0)];
  const outlines = kept.map((glyph) => {
    const outline = tables.glyf.subarray(offset(glyph), offset(glyph + 1));
    if (outline.length && outline.readInt16BE(0) < 0) throw new Error(`Glyph ${glyph} is made of others.`);
    return Buffer.concat([outline, Buffer.alloc(-outline.length & 3)]);
  });
  const metrics = kept.map((glyph) => {
    const metric = Buffer.alloc(4);
    metric.writeUInt16BE(tables.hmtx.readUInt16BE(Math.min(glyph, metricCount - 1) * 4), 0);
    const bearing = glyph < metricCount ? glyph * 4 + 2 : metricCount * 4 + (glyph - metricCount) * 2;
    metric.writeInt16BE(tables.hmtx.readInt16BE(bearing), 2);
    return metric;
  });
  const places = Buffer.alloc((kept.length + 1) * 4);
  let end = 0;
  for (const [n, outline] of outlines.entries()) {
    end += outline.length;
    places.writeUInt32BE(end, (n + 1) * 4);
  }

  const head = Buffer.from(tables.head);
  head.writeInt16BE(1, 50); // long offsets
  const hhea = Buffer.from(tables.hhea);
  hhea.writeUInt16BE(kept.length, 34);
  const maxp = Buffer.from(tables.maxp);
  maxp.writeUInt16BE(kept.length, 4);
  const post = Buffer.from(tables.post.subarray(0, 32));
  post.writeUInt32BE(0x00030000, 0); // without glyph names
  return writeTables({
    'OS/2': tables['OS/2'],
    cmap: codeTable(codes.length),
    glyf: Buffer.concat(outlines),
    head,
    hhea,
    hmtx: Buffer.concat(metrics),
    loca: places,
    maxp,
    name: tables.name,
    post,
  });
}

function readTables(font) {
  return Object.fromEntries(
    Array.from({ length: font.readUInt16BE(4) }, (_, n) => {
      const entry = 12 + n * 16;
      const start = font.readUInt32BE(entry + 8);
      return [
        font.toString('latin1', entry, entry + 4),
        font.subarray(start, start + font.readUInt32BE(entry + 12)),
      ];
    }),
  );
}

/** Code point → glyph, from the table of full Unicode (format 12). */
function readCodes(cmap) {
  const glyphs = new Map();
  for (let n = 0; n < cmap.readUInt16BE(2); n += 1) {
    const table = cmap.subarray(cmap.readUInt32BE(4 + n * 8 + 4));
    if (table.readUInt16BE(0) !== 12) continue;
    for (let group = 0; group < table.readUInt32BE(12); group += 1) {
      const [start, last, glyph] = [0, 4, 8].map((at) => table.readUInt32BE(16 + group * 12 + at));
      for (let code = start; code <= last; code += 1) glyphs.set(code, glyph + code - start);
    }
  }
  return glyphs;
}

/** One run of codes for glyphs 1, 2, 3 … (format 4, which ends with a run for 0xFFFF). */
function codeTable(count) {
  const words = [
    ...[0, 1, 3, 1, 0, 12], // one table, for Windows' and everybody's Unicode
    ...[4, 32, 0, 4, 4, 1, 0],
    ...[firstCode + count - 1, 0xffff, 0],
    ...[firstCode, 0xffff],
    ...[(1 - firstCode) & 0xffff, 1],
    ...[0, 0],
  ];
  const table = Buffer.alloc(words.length * 2);
  for (const [n, word] of words.entries()) table.writeUInt16BE(word, n * 2);
  return table;
}

const checksum = (data) => {
  let sum = 0;
  for (let at = 0; at < data.length; at += 4) sum = (sum + data.readUInt32BE(at)) >>> 0;
  return sum;
};

function writeTables(tables) {
  const names = Object.keys(tables);
  const power = Math.floor(Math.log2(names.length));
  const directory = Buffer.alloc(12 + names.length * 16);
  directory.writeUInt32BE(0x00010000, 0);
  directory.writeUInt16BE(names.length, 4);
  directory.writeUInt16BE(16 << power, 6);
  directory.writeUInt16BE(power, 8);
  directory.writeUInt16BE(names.length * 16 - (16 << power), 10);
  tables.head.writeUInt32BE(0, 8);

  const parts = [directory];
  let at = directory.length;
  let headAt = 0;
  for (const [n, name] of names.entries()) {
    const length = tables[name].length;
    const data = Buffer.concat([tables[name], Buffer.alloc(-length & 3)]);
    const entry = 12 + n * 16;
    directory.write(name, entry, 'latin1');
    directory.writeUInt32BE(checksum(data), entry + 4);
    directory.writeUInt32BE(at, entry + 8);
    directory.writeUInt32BE(length, entry + 12);
    if (name === 'head') headAt = at;
    parts.push(data);
    at += data.length;
  }
  const font = Buffer.concat(parts);
  font.writeUInt32BE((0xb1b0afba - checksum(font)) >>> 0, headAt + 8);
  return font;
}

const unchanged = (file, content) => existsSync(file) && readFileSync(file).equals(content);

/** Brings the icon font up to date with the source. */
export function updateIcons(folder = join(root, 'src')) {
  const glyphs = JSON.parse(readFileSync(join(fullSet, 'glyphmaps/MaterialCommunityIcons.json'), 'utf8'));
  const names = iconNamesIn(folder, glyphs);
  const font = cutFont(
    readFileSync(join(fullSet, 'Fonts/MaterialCommunityIcons.ttf')),
    names.map((name) => glyphs[name]),
  );
  const list = Buffer.from(
    `${JSON.stringify(Object.fromEntries(names.map((name, n) => [name, firstCode + n])), null, 1)}\n`,
  );
  if (!unchanged(fontFile, font)) writeFileSync(fontFile, font);
  if (!unchanged(listFile, list)) writeFileSync(listFile, list);
  return names.length;
}

if (process.argv[1] === fileURLToPath(import.meta.url)) console.log(`${updateIcons()} icons`);
