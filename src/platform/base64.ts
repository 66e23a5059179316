// Multiples of 3 bytes and 4 characters, because base64 encodes 3 bytes as 4 characters. Larger chunks are slower.
const bytesPerChunk = 6_000;
const charsPerChunk = 8_000;

export function toBase64(bytes: Uint8Array): string {
  // Uses the built-in method of newer JavaScript engines, which is several times faster.
  if (bytes.toBase64) return bytes.toBase64();
  // Joins the chunks with `+=`, because join() would need twice as much memory on phones.
  let base64Text = '';
  for (let offset = 0; offset < bytes.length; offset += bytesPerChunk) {
    const chunk = bytes.subarray(offset, offset + bytesPerChunk) as unknown as number[];
    base64Text += btoa(String.fromCharCode.apply(null, chunk));
  }
  return base64Text;
}

/** Returns how many bytes the base64 text has after decoding. */
export const countDecodedBytes = (text: string): number =>
  (text.length / 4) * 3 - (text.endsWith('==') ? 2 : text.endsWith('=') ? 1 : 0);

/** Throws if the text isn't valid base64. */
export function fromBase64(text: string): Uint8Array {
  if (text.length % 4 !== 0) throw new Error('Invalid base64: the length is not a multiple of four.');
  const decodedByteCount = countDecodedBytes(text);
  const bytes = Uint8Array.fromBase64 ? Uint8Array.fromBase64(text) : decodeInChunks(text, decodedByteCount);
  if (bytes.length !== decodedByteCount)
    throw new Error('Invalid base64: it contains spaces or misplaced padding.');
  return bytes;
}

function decodeInChunks(text: string, decodedByteCount: number): Uint8Array {
  const bytes = new Uint8Array(decodedByteCount);
  let writtenByteCount = 0;
  for (let offset = 0; offset < text.length; offset += charsPerChunk) {
    const chunk = atob(text.slice(offset, offset + charsPerChunk));
    for (let i = 0; i < chunk.length; i += 1) bytes[writtenByteCount + i] = chunk.charCodeAt(i);
    writtenByteCount += chunk.length;
  }
  return bytes.subarray(0, writtenByteCount);
}

export function toHex(bytes: Uint8Array): string {
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
}
