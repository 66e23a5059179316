export const toUtf8 = (text: string): Uint8Array => new TextEncoder().encode(text);

/** The very text that was encoded: a mark at its beginning is one of its letters. */
export const fromUtf8 = (bytes: Uint8Array): string =>
  new TextDecoder('utf-8', { ignoreBOM: true }).decode(bytes);

/**
 * The same for bytes as `atob` unpacks them, each as a letter. A phone's TextDecoder is a script that looks at every one;
 * here the engine itself passes over all but the accents.
 */
export function fromUtf8Letters(letters: string): string {
  const known = new Map<string, string>();
  return letters.replace(/[\x80-\xff]+/g, (accents) => {
    const text = known.get(accents) ?? fromUtf8(Uint8Array.from(accents, (letter) => letter.charCodeAt(0)));
    known.set(accents, text);
    return text;
  });
}
