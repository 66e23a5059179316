import type { TextStyle } from 'react-native';

/** The font family for texts. It contains all font weights. */
export const tandryNativeFamily = 'TandryNunito';

type PaperText = Pick<TextStyle, 'fontFamily' | 'fontWeight' | 'fontSize' | 'lineHeight'>;

const appFontFamilies = [tandryNativeFamily, 'TandryDisplay'];

/** Returns the font, size and line height for a text. */
export function paperTextStyle(style: TextStyle, fontsLoaded: boolean, nested = false): PaperText {
  if (nested) return {};
  const fontSize = style.fontSize ?? 15;
  const lineHeight = style.lineHeight ?? Math.ceil(fontSize * (fontSize >= 24 ? 1.3 : 1.45));
  if (style.fontFamily && !appFontFamilies.includes(style.fontFamily)) return { fontSize, lineHeight };
  if (!fontsLoaded) return { fontSize, lineHeight };
  return {
    fontFamily: tandryNativeFamily,
    fontWeight: findNearestFontWeight(style.fontWeight),
    fontSize,
    lineHeight,
  };
}

/** Returns the most similar font weight, because the font has only four weights. */
function findNearestFontWeight(weight: TextStyle['fontWeight']) {
  const numericWeight = weight === 'bold' ? 700 : Number(weight ?? 400);
  if (numericWeight >= 800) return '800';
  if (numericWeight >= 700) return '700';
  if (numericWeight >= 500) return '600';
  return '400';
}
