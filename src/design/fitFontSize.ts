import { useWindowDimensions } from 'react-native';
import { getContentWidth } from './contentWidth';

/** The approximate width of a bold character, relative to the font size. */
const estimateCharacterWidth = (character: string) =>
  /[.,\s]/.test(character) ? 0.28 : /[A-Z]/.test(character) ? 0.75 : 0.6;

/** Returns the largest font size at which the amount fits into the width. */
export function fitFontSize(amount: string, maxSize: number, availableWidth: number): number {
  const lineWidths = amount
    .split('\n')
    .map((line) => [...line].reduce((sum, character) => sum + estimateCharacterWidth(character), 0));
  return Math.min(maxSize, Math.floor(availableWidth / Math.max(...lineWidths)));
}

/** Returns the largest font size for an amount next to other elements. */
export function useFitFontSize(amount: string, maxSize: number, reservedWidth: number): number {
  const { width, fontScale } = useWindowDimensions();
  return fitFontSize(amount, maxSize, (getContentWidth(width) - reservedWidth) / Math.max(1, fontScale));
}
