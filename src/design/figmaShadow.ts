import { figmaShadows } from './tokens';

const convertOpacityToHex = (opacity: number) =>
  Math.round(Math.min(1, opacity) * 255)
    .toString(16)
    .padStart(2, '0');

/** Returns the style of a shadow. `color` replaces the default color. */
export function figmaShadow(kind: keyof typeof figmaShadows, color?: string) {
  const shadow = figmaShadows[kind];
  const shadowColor = color ?? shadow.color;
  // Paper cards have a stronger shadow and a thin dark line at the edge.
  const isPaperShadow = kind === 'paper' || kind === 'stub';
  const dropShadow = {
    offsetX: 0,
    offsetY: shadow.offsetY,
    blurRadius: shadow.radius,
    color: shadowColor + convertOpacityToHex(shadow.opacity * (isPaperShadow ? 1.6 : 1)),
  };
  const edgeShadow = {
    offsetX: 0,
    offsetY: 1,
    blurRadius: 2,
    color: shadowColor + convertOpacityToHex(0.08),
  };
  return { boxShadow: isPaperShadow ? [dropShadow, edgeShadow] : [dropShadow] };
}
