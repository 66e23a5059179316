/*
 * Loads the text and icon fonts through expo-font.
 */
import { isLoaded, loadAsync } from 'expo-font';
import { iconFont, paperFonts } from './fontFiles';

/** Loads the app's fonts. */
export const loadAppFonts = (): Promise<void> => loadAsync({ ...paperFonts, ...iconFont });

/**
 * One family stands for all, because they are loaded together.
 */
export const areAppFontsLoaded = (): boolean => isLoaded('TandryDisplay');
