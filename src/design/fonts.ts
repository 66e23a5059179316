import { isLoaded, loadAsync } from 'expo-font';
import { iconFont, paperFonts } from './fontFiles';

/**
 * Loads every face of the app. "TandryNunito", the family that picks its face by weight, is part of the
 * Android build (see the expo-font plugin in app.json) and needs no loading.
 */
export const loadAppFonts = (): Promise<void> => loadAsync({ ...paperFonts, ...iconFont });

export const appFontsLoaded = (): boolean => isLoaded('TandryDisplay');
