/** Old colors and sizes. Use tokens.ts in new code. */

export const colors = {
  cream: '#FFF8F0',
  peach: '#FFD6BA',
  coral: '#FFB4A2',
  mauve: '#96606D',
  ink: '#4A2C2A',
  muted: '#806268',
  expense: '#BD3152',
  income: '#147D62',
  white: '#FFFFFF',
  line: '#F2E7DF',
  successSurface: '#E8F5EF',
  dangerSurface: '#FBEFF2',
} as const;

export const radii = { small: 12, medium: 18, large: 24, card: 24, pill: 999 } as const;

export const spacing = { xsmall: 6, small: 10, medium: 16, screen: 20, section: 24, large: 32 } as const;

export const mobileLayout = {
  screenWidth: 360,
  screenInset: 20,
  dockInset: 16,
  dockHeight: 68,
  dockBottom: 14,
  floatingActionSize: 56,
} as const;

/**
 * `as const` keeps each `fontWeight` a literal such as '800'. Widened to `string`, it would not
 * fit React Native's `TextStyle`.
 */
export const typography = {
  display: { fontSize: 29, lineHeight: 35, fontWeight: '800' },
  title: { fontSize: 20, lineHeight: 26, fontWeight: '700' },
  body: { fontSize: 15, lineHeight: 23, fontWeight: '400' },
  label: { fontSize: 12, lineHeight: 16, fontWeight: '700' },
  amount: { fontSize: 38, lineHeight: 44, fontWeight: '800' },
} as const;

/**
 * `card` has the same keys as `floating`, but its zeros draw no shadow. Android takes the depth
 * from `elevation`, iOS from the opacity, radius and offset, so a change of depth must touch both
 * groups.
 */
export const shadows = {
  card: {
    elevation: 0,
    shadowColor: '#4A2C2A',
    shadowOpacity: 0,
    shadowRadius: 0,
    shadowOffset: { width: 0, height: 0 },
  },
  floating: {
    elevation: 8,
    shadowColor: '#4A2C2A',
    shadowOpacity: 0.12,
    shadowRadius: 18,
    shadowOffset: { width: 0, height: 8 },
  },
} as const;
