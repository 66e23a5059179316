/** The font sizes, line heights and weights of texts. */
export const figmaType = {
  display: { fontSize: 22, lineHeight: 29, fontWeight: '800', letterSpacing: -0.3 },
  amountHero: { fontSize: 34, lineHeight: 42, fontWeight: '800', letterSpacing: -0.6 },
  amountLarge: { fontSize: 20, lineHeight: 26, fontWeight: '800', letterSpacing: -0.3 },
  amountPocket: { fontSize: 18, lineHeight: 26, fontWeight: '800', letterSpacing: 0 },
  amountRow: { fontSize: 14, lineHeight: 21, fontWeight: '800', letterSpacing: 0 },
  titleSection: { fontSize: 16, lineHeight: 26, fontWeight: '800', letterSpacing: 0 },
  overline: { fontSize: 11, lineHeight: 16, fontWeight: '800', letterSpacing: 1.1 },
  bodyStrong: { fontSize: 14, lineHeight: 21, fontWeight: '700', letterSpacing: 0 },
  bodySmall: { fontSize: 12, lineHeight: 18, fontWeight: '600', letterSpacing: 0 },
  captionStrong: { fontSize: 12, lineHeight: 18, fontWeight: '700', letterSpacing: 0 },
  button: { fontSize: 13, lineHeight: 19, fontWeight: '800', letterSpacing: 0 },
  micro: { fontSize: 10, lineHeight: 15, fontWeight: '800', letterSpacing: 0.3 },
  tab: { fontSize: 10, lineHeight: 16, fontWeight: '600', letterSpacing: 0 },
  tabActive: { fontSize: 10, lineHeight: 16, fontWeight: '800', letterSpacing: 0 },
} as const;
/** Another name for `figmaType`. */
export const figmaText = figmaType;

/**
 * A radius of 999 is larger than half the height of a normal control, which gives fully round ends
 * at different heights. `chip` is round here but has a radius of 14 in `paperShape`, so the two
 * can't be swapped.
 */
export const figmaRadii = {
  pill: 999,
  card: 24,
  receipt: 18,
  tile: 12,
  pocketTab: 14,
  dock: 34,
  pouch: 32,
  pouchCorner: 16,
  chip: 999,
  button: 24,
  iconButton: 22,
} as const;

/** Colors that are the same in all themes. The other colors are in palettes.ts. */
export const figmaColors = {
  canvas: '#FFF8ED',
  surface: '#FFFCF5',
  paper: '#FFFFFF',
  border: '#EADDD5',
  text: '#302132',
  muted: '#72636E',
  primary: '#793268',
  onPrimary: '#FFFFFF',
  camera: '#793268',
  onCamera: '#FFFFFF',
  selectedSurface: '#FDE6D8',
  elevated: '#FBEBDD',
  expense: '#9F2545',
  income: '#116044',
  success: '#166534',
  successSurface: '#E8F5EF',
  warning: '#854D0E',
  warningSurface: '#FFF3CD',
  pocketCoral: '#FFB4A2',
  pocketBlue: '#B8D8E2',
  pocketMint: '#BCE0B4',
  pocketLilac: '#DDCBE8',
} as const;

/**
 * The opacity is kept apart from the color, so the colors have no alpha part. They are fixed
 * values and don't change with the color scheme.
 */
export const figmaShadows = {
  stub: { color: '#302133', opacity: 0.12, offsetY: 2, radius: 6 },
  paper: { color: '#302133', opacity: 0.07, offsetY: 3, radius: 10 },
  camera: { color: '#793268', opacity: 0.3, offsetY: 3, radius: 8 },
  dock: { color: '#783369', opacity: 0.1, offsetY: 8, radius: 24 },
} as const;

/**
 * `screenTokens.ts` passes `input` on as its small radius and `card` as its card radius, so
 * changing them here also changes screens that use those names.
 */
export const paperShape = {
  card: 24,
  pocketCorner: 14,
  input: 14,
  button: 24,
  chip: 14,
  icon: 16,
  sheet: 28,
} as const;

/**
 * `section` separates more than `field`, and `field` more than `row`: 24, 16 and 12.
 */
export const paperSpace = { screen: 20, section: 24, field: 16, row: 12, compact: 8 } as const;

/**
 * `settingsKit.tsx` uses `iconSize` as both width and height of its icon tiles, which keeps them
 * square. Its rows set their own minimum height of 56, so changing `rowHeight` doesn't affect
 * them.
 */
export const paperControl = {
  height: 48,
  compactHeight: 40,
  cardPadding: 16,
  rowHeight: 64,
  iconSize: 36,
} as const;

/**
 * `paperTextStyle` treats "TandryDisplay" as an app font and replaces it with `tandryNativeFamily`
 * once the fonts are loaded. It doesn't list "TandryHandwriting", so it returns only size and line
 * height for that one. Without a line height of their own, `body` gets 15 × 1.45 = 21.75, rounded
 * up to 22, and `caption` gets 17.4, rounded up to 18.
 */
export const paperType = {
  family: 'TandryDisplay',
  handwriting: 'TandryHandwriting',
  body: 15,
  caption: 12,
} as const;
