import { figmaShadows } from './tokens';

const alpha = (opacity: number) =>
  Math.round(Math.min(1, opacity) * 255)
    .toString(16)
    .padStart(2, '0');

/** The shadow of a kind as a style; `color` (#RRGGBB) replaces the kind's own ink. */
export function figmaShadow(kind: keyof typeof figmaShadows, color?: string) {
  const shadow = figmaShadows[kind];
  const ink = color ?? shadow.color;
  // Paper lies on the page: a deeper shadow, and a thin dark line where it touches.
  const lies = kind === 'paper' || kind === 'stub';
  const fallen = {
    offsetX: 0,
    offsetY: shadow.offsetY,
    blurRadius: shadow.radius,
    color: ink + alpha(shadow.opacity * (lies ? 1.6 : 1)),
  };
  const contact = { offsetX: 0, offsetY: 1, blurRadius: 2, color: ink + alpha(0.08) };
  return { boxShadow: lies ? [fallen, contact] : [fallen] };
}
