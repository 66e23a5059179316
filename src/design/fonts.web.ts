import { Asset } from 'expo-asset';
import { iconFont, paperFonts } from './fontFiles';

/** One family with a face a weight; expo-font would keep one face and thicken it by itself. */
const textFaces = {
  400: paperFonts.TandryDisplay,
  600: paperFonts.TandrySemibold,
  700: paperFonts.TandryBold,
  800: paperFonts.TandryExtraBold,
};

let loaded = false;

export async function loadAppFonts(): Promise<void> {
  // Named faces are fetched when a text first asks for them.
  for (const [family, file] of Object.entries(paperFonts)) declareFace(family, file);
  const faces = [
    ...Object.entries(textFaces).map(([weight, file]) => declareFace('TandryNunito', file, weight)),
    ...Object.entries(iconFont).map(([family, file]) => declareFace(family, file)),
  ];
  await Promise.all(faces.map((face) => face.load()));
  loaded = true;
}

function declareFace(family: string, file: number, weight?: string) {
  const face = new FontFace(family, `url(${Asset.fromModule(file).uri})`, { weight });
  document.fonts.add(face);
  return face;
}

export const appFontsLoaded = (): boolean => loaded;
