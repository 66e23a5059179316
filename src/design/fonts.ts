import { isLoaded, loadAsync } from 'expo-font';
import { iconFont, paperFonts } from './fontFiles';

/** Loads the fonts, except "TandryNunito", which is part of the Android build. */
export const loadAppFonts = (): Promise<void> => loadAsync({ ...paperFonts, ...iconFont });

export const areAppFontsLoaded = (): boolean => isLoaded('TandryDisplay');
