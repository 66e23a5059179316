import { randomUuid } from '@/src/platform/encryption';
import { fromUtf8Letters, toUtf8 } from '@/src/platform/utf8';

/*
 * JSON with fifty megabytes of photos in it. As one text, a phone's engine would hold it several times over, and with two
 * bytes for each letter: Android ends an app that takes so much. So the photos pass one by one.
 */

/** What `JSON.stringify` gives, as UTF-8. */
export function toJsonBytes(value: object): Uint8Array {
  const parts: Uint8Array[] = [];
  // Photos lie in lists of records, or side by side.
  writeJson(value, 2, (text) => parts.push(toUtf8(text)));
  const bytes = new Uint8Array(parts.reduce((sum, { length }) => sum + length, 0));
  let end = 0;
  for (const part of parts) {
    bytes.set(part, end);
    end += part.length;
  }
  return bytes;
}

function writeJson(value: unknown, depth: number, write: (text: string) => void): void {
  if (depth === 0 || typeof value !== 'object' || value === null) {
    write(JSON.stringify(value) ?? 'null');
    return;
  }
  const isList = Array.isArray(value);
  const items = Object.entries(value).filter(([, item]) => isList || item !== undefined);
  write(isList ? '[' : '{');
  for (const [place, [key, item]] of items.entries()) {
    if (place > 0) write(',');
    if (!isList) write(`${JSON.stringify(key)}:`);
    writeJson(item, depth - 1, write);
  }
  write(isList ? ']' : '}');
}

const [quote, backslash] = [0x22, 0x5c];
const shortestPhoto = 10_000;

/** What `JSON.parse` gives for UTF-8. Photos are cut out before, and put back in. */
export function fromJsonBytes(bytes: Uint8Array): unknown {
  const photos = new Map<unknown, string>();
  let rest = '';
  let taken = 0;
  let start = bytes.indexOf(quote);
  while (start >= 0) {
    const end = bytes.indexOf(quote, start + 1);
    const photo = end - start > shortestPhoto ? textOf(bytes.subarray(start + 1, end)) : '';
    if (/^[\w+/]+=*$/.test(photo) && bytes[start - 1] !== backslash) {
      const name = randomUuid();
      photos.set(name, photo);
      rest += textOf(bytes.subarray(taken, start + 1)) + name;
      taken = end;
    }
    start = end;
  }
  rest += textOf(bytes.subarray(taken));
  return JSON.parse(rest, (_key, value) => photos.get(value) ?? value);
}

const bytesAtOnce = 8_000;

/** A phone's engine keeps a text without accents in half the room, unless it was joined from a list. */
function textOf(bytes: Uint8Array): string {
  let text = '';
  let end = 0;
  while (end < bytes.length) {
    const start = end;
    end += bytesAtOnce;
    // The second and later bytes of an accent belong to its first.
    while ((bytes[end]! & 0xc0) === 0x80) end += 1;
    const letters = bytes.subarray(start, end) as unknown as number[];
    text += fromUtf8Letters(String.fromCharCode.apply(null, letters));
  }
  return text;
}
