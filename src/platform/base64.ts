// Must be a multiple of 3, because base64 encodes 3 bytes at a time.
const bytesPerChunk = 6_000;
const charsPerChunk = 8_000;

export function toBase64(bytes: Uint8Array): string {
  // Newer JavaScript engines have a fast built-in method for this.
  if (bytes.toBase64) return bytes.toBase64();
  // The text is built with `+=`, because join() needs more memory.
  let base64Text = '';
  for (let offset = 0; offset < bytes.length; offset += bytesPerChunk) {
    const chunk = bytes.subarray(offset, offset + bytesPerChunk) as unknown as number[];
    base64Text += btoa(String.fromCharCode.apply(null, chunk));
  }
  return base64Text;
}

/** Returns the size of the decoded data in bytes. */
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
