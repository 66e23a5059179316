export const toUtf8 = (text: string): Uint8Array => new TextEncoder().encode(text);

/** Keeps a byte order mark at the start, so that the text is exactly what was encoded. */
export const fromUtf8 = (bytes: Uint8Array): string =>
  new TextDecoder('utf-8', { ignoreBOM: true }).decode(bytes);

/**
 * Decodes UTF-8 bytes from a binary string, as returned by `atob`. On phones, this is faster than using TextDecoder for
 * the whole text.
 */
export function decodeUtf8BinaryString(binaryString: string): string {
  const decodedParts = new Map<string, string>();
  return binaryString.replace(/[\x80-\xff]+/g, (nonAscii) => {
    const text =
      decodedParts.get(nonAscii) ?? fromUtf8(Uint8Array.from(nonAscii, (char) => char.charCodeAt(0)));
    decodedParts.set(nonAscii, text);
    return text;
  });
}
