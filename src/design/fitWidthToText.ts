import type { TextStyle } from 'react-native';

const supportsFieldSizing = globalThis.CSS?.supports('field-sizing', 'content') ?? true;

/** Makes a text field as wide as its text. */
export const fitWidthToText = (text: string) =>
  (supportsFieldSizing
    ? { fieldSizing: 'content' }
    : { width: `${Math.max(1, text.length)}ch` }) as object as TextStyle;
