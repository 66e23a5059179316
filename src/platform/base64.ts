// A multiple of three bytes and of four letters, so that the pieces join without padding between them; small
// enough to be handed to a function as arguments (with 18,000 of them V8 is six times slower).
const bytesAtOnce = 6_000;
const lettersAtOnce = 8_000;

export function toBase64(bytes: Uint8Array): string {
  // Newer browsers do it themselves, several times faster.
  if (bytes.toBase64) return bytes.toBase64();
  // Not `join`: a phone's engine would take two bytes for each letter.
  let text = '';
  for (let at = 0; at < bytes.length; at += bytesAtOnce) {
    const piece = bytes.subarray(at, at + bytesAtOnce) as unknown as number[];
    text += btoa(String.fromCharCode.apply(null, piece));
  }
  return text;
}

/** How many bytes a base64 text stands for. */
export const decodedSize = (text: string): number =>
  (text.length / 4) * 3 - (text.endsWith('==') ? 2 : text.endsWith('=') ? 1 : 0);

/** Throws when the text is not base64. */
export function fromBase64(text: string): Uint8Array {
  if (text.length % 4 !== 0) throw new Error('Not base64: the length is not a multiple of four.');
  const length = decodedSize(text);
  const bytes = Uint8Array.fromBase64 ? Uint8Array.fromBase64(text) : decodeInPieces(text, length);
  if (bytes.length !== length) throw new Error('Not base64: it holds spaces or padding in its middle.');
  return bytes;
}

function decodeInPieces(text: string, length: number): Uint8Array {
  const bytes = new Uint8Array(length);
  let end = 0;
  for (let at = 0; at < text.length; at += lettersAtOnce) {
    const piece = atob(text.slice(at, at + lettersAtOnce));
    for (let i = 0; i < piece.length; i += 1) bytes[end + i] = piece.charCodeAt(i);
    end += piece.length;
  }
  return bytes.subarray(0, end);
}

export function toHex(bytes: Uint8Array): string {
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
}
