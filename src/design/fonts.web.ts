/*
 * Registers the fonts with the browser and records when the ones needed at the start are ready.
 * The weights of "TandryNunito" and the icons are loaded immediately.
 */
import { Asset } from 'expo-asset';
import { iconFont, paperFonts } from './fontFiles';

/** One font file for each font weight. */
const fontsByWeight = {
  400: paperFonts.TandryDisplay,
  600: paperFonts.TandrySemibold,
  700: paperFonts.TandryBold,
  800: paperFonts.TandryExtraBold,
};

let areFontsLoaded = false;

export async function loadAppFonts(): Promise<void> {
  // The browser loads these fonts when they are first used.
  for (const [family, file] of Object.entries(paperFonts)) addFontFace(family, file);
  // Four files share one family name, so the browser picks the file by font weight.
  const fontFaces = [
    ...Object.entries(fontsByWeight).map(([weight, file]) => addFontFace('TandryNunito', file, weight)),
    ...Object.entries(iconFont).map(([family, file]) => addFontFace(family, file)),
  ];
  // If one file fails, this rejects and `areFontsLoaded` stays false.
  await Promise.all(fontFaces.map((fontFace) => fontFace.load()));
  areFontsLoaded = true;
}

/**
 * Adding a font face only registers it; `load` starts the download.
 */
function addFontFace(family: string, file: number, weight?: string) {
  const fontFace = new FontFace(family, `url(${Asset.fromModule(file).uri})`, { weight });
  document.fonts.add(fontFace);
  return fontFace;
}

export const areAppFontsLoaded = (): boolean => areFontsLoaded;
