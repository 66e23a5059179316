import type { TextStyle } from 'react-native';

const knowsItself = globalThis.CSS?.supports('field-sizing', 'content') ?? true;

/** Makes a field as wide as what is in it: a browser leaves room for twenty letters, and the older ones have to be told. */
export const fitWidthToText = (text: string) =>
  (knowsItself
    ? { fieldSizing: 'content' }
    : { width: `${Math.max(1, text.length)}ch` }) as object as TextStyle;
