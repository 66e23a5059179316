import { randomUuid } from '@/src/platform/encryption';
import { decodeUtf8BinaryString, toUtf8 } from '@/src/platform/utf8';

/* Large backups are converted in parts, because phones have little memory. */

/** Returns the same JSON as `JSON.stringify`, encoded as UTF-8. */
export function toJsonBytes(value: object): Uint8Array {
  const jsonParts: Uint8Array[] = [];
  // Each part contains at most one photo.
  writeJson(value, 2, (text) => jsonParts.push(toUtf8(text)));
  const bytes = new Uint8Array(jsonParts.reduce((sum, { length }) => sum + length, 0));
  let offset = 0;
  for (const jsonPart of jsonParts) {
    bytes.set(jsonPart, offset);
    offset += jsonPart.length;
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
  for (const [index, [key, item]] of items.entries()) {
    if (index > 0) write(',');
    if (!isList) write(`${JSON.stringify(key)}:`);
    writeJson(item, depth - 1, write);
  }
  write(isList ? ']' : '}');
}

const [quote, backslash] = [0x22, 0x5c];
const minPhotoTextLength = 10_000;

/** Parses JSON that is encoded as UTF-8. Needs less memory than `JSON.parse`. */
export function fromJsonBytes(bytes: Uint8Array): unknown {
  const photoByPlaceholder = new Map<unknown, string>();
  let jsonWithPlaceholders = '';
  let processedByteCount = 0;
  let stringStart = bytes.indexOf(quote);
  while (stringStart >= 0) {
    const stringEnd = bytes.indexOf(quote, stringStart + 1);
    const photo =
      stringEnd - stringStart > minPhotoTextLength
        ? decodeUtf8(bytes.subarray(stringStart + 1, stringEnd))
        : '';
    if (/^[\w+/]+=*$/.test(photo) && bytes[stringStart - 1] !== backslash) {
      const placeholder = randomUuid();
      photoByPlaceholder.set(placeholder, photo);
      jsonWithPlaceholders += decodeUtf8(bytes.subarray(processedByteCount, stringStart + 1)) + placeholder;
      processedByteCount = stringEnd;
    }
    stringStart = stringEnd;
  }
  jsonWithPlaceholders += decodeUtf8(bytes.subarray(processedByteCount));
  return JSON.parse(jsonWithPlaceholders, (_key, value) => photoByPlaceholder.get(value) ?? value);
}

const bytesPerChunk = 8_000;

/** Decodes the text in parts to save memory. */
function decodeUtf8(bytes: Uint8Array): string {
  let text = '';
  let offset = 0;
  while (offset < bytes.length) {
    const chunkStart = offset;
    offset += bytesPerChunk;
    // Prevents a split in the middle of a character.
    while ((bytes[offset]! & 0xc0) === 0x80) offset += 1;
    const charCodes = bytes.subarray(chunkStart, offset) as unknown as number[];
    text += decodeUtf8BinaryString(String.fromCharCode.apply(null, charCodes));
  }
  return text;
}
