/*
 * Combines the legacy tokens with values of the Paper design under the names that the legacy
 * tokens use. The colors come from the light Paper palette and are fixed when the module loads, so
 * they don't follow the selected scheme or dark mode.
 */
import { colors as legacyColors, radii as legacyRadii } from './legacyTokens';
import { paperLight } from './palettes';
import { paperShape } from './tokens';

export { spacing } from './legacyTokens';

export const typography = {
  display: { fontSize: 26, lineHeight: 34, fontWeight: '800' },
  title: { fontSize: 18, lineHeight: 25, fontWeight: '700' },
  body: { fontSize: 15, lineHeight: 22, fontWeight: '400' },
  label: { fontSize: 12, lineHeight: 18, fontWeight: '600' },
  amount: { fontSize: 32, lineHeight: 40, fontWeight: '800' },
} as const;

/**
 * The spread comes first, so these three replace legacy radii of the same name.
 */
export const radii = { ...legacyRadii, small: paperShape.input, medium: 24, card: paperShape.card } as const;

/**
 * `coral` is the strong `pocketCoral` here, while `mobileThemeColors` uses `elevated` for the same
 * name.
 */
export const colors = {
  ...legacyColors,
  onPrimary: '#FFFFFF',
  cream: paperLight.canvas,
  peach: paperLight.elevated,
  coral: paperLight.pocketCoral,
  mauve: paperLight.primary,
  ink: paperLight.text,
  muted: paperLight.muted,
  line: paperLight.border,
} as const;
