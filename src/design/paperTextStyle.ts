import type { TextStyle } from 'react-native';

/** The text family; it picks its face by weight. */
export const tandryNativeFamily = 'TandryNunito';

type PaperText = Pick<TextStyle, 'fontFamily' | 'fontWeight' | 'fontSize' | 'lineHeight'>;

const ownFamilies = [tandryNativeFamily, 'TandryDisplay'];

/** The app's face, size and line height for a text style. A nested text takes them from the text around it. */
export function paperTextStyle(style: TextStyle, fontsLoaded: boolean, nested = false): PaperText {
  if (nested) return {};
  const fontSize = style.fontSize ?? 15;
  const lineHeight = style.lineHeight ?? Math.ceil(fontSize * (fontSize >= 24 ? 1.3 : 1.45));
  if (style.fontFamily && !ownFamilies.includes(style.fontFamily)) return { fontSize, lineHeight };
  if (!fontsLoaded) return { fontSize, lineHeight };
  return { fontFamily: tandryNativeFamily, fontWeight: faceWeight(style.fontWeight), fontSize, lineHeight };
}

/** The family has four faces; weights between them take a neighbour. */
function faceWeight(weight: TextStyle['fontWeight']) {
  const number = weight === 'bold' ? 700 : Number(weight ?? 400);
  if (number >= 800) return '800';
  if (number >= 700) return '700';
  if (number >= 500) return '600';
  return '400';
}
