export const toUtf8 = (text: string): Uint8Array => new TextEncoder().encode(text);

/** Converts UTF-8 bytes to text. */
export const fromUtf8 = (bytes: Uint8Array): string =>
  new TextDecoder('utf-8', { ignoreBOM: true }).decode(bytes);

/** Converts a binary string, such as the result of `atob`, to text. */
export function decodeUtf8BinaryString(binaryString: string): string {
  const decodedParts = new Map<string, string>();
  return binaryString.replace(/[\x80-\xff]+/g, (nonAscii) => {
    const text =
      decodedParts.get(nonAscii) ?? fromUtf8(Uint8Array.from(nonAscii, (char) => char.charCodeAt(0)));
    decodedParts.set(nonAscii, text);
    return text;
  });
}
