import { useWindowDimensions } from 'react-native';
import { columnWidth } from './contentWidth';

/** What the characters of a bold amount take, in parts of its size. */
const widthOf = (character: string) =>
  /[.,\s]/.test(character) ? 0.28 : /[A-Z]/.test(character) ? 0.75 : 0.6;

/**
 * The size at which an amount fits into a width, and no more than `size`. Only phones shrink a text by themselves, and an
 * amount that is cut short reads as another one.
 */
export function fitFontSize(amount: string, size: number, width: number): number {
  const lines = amount.split('\n').map((line) => [...line].reduce((sum, next) => sum + widthOf(next), 0));
  return Math.min(size, Math.floor(width / Math.max(...lines)));
}

/** The same for an amount that has the column of a screen to itself, less what lies `beside` it. */
export function useFitFontSize(amount: string, size: number, beside: number): number {
  const { width, fontScale } = useWindowDimensions();
  return fitFontSize(amount, size, (columnWidth(width) - beside) / Math.max(1, fontScale));
}
