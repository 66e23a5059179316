/** The colors of the Rose scheme. Other schemes replace some of them. */
export const lightTheme = {
  pocketCoral: '#F6B5A4',
  pocketMint: '#C4E3BF',
  pocketBlue: '#BED9E1',
  pocketLilac: '#DED0E8',
  camera: '#793268',
  onCamera: '#FFFFFF',
  canvas: '#FFFDF9',
  surface: '#FFFFFF',
  elevated: '#FFE1CB',
  text: '#342326',
  muted: '#705059',
  primary: '#9B3E60',
  onPrimary: '#FFFFFF',
  border: '#D6B9BF',
  expense: '#9F2545',
  income: '#116044',
  dangerSurface: '#FBEFF2',
  successSurface: '#E8F5EF',
  disabledSurface: '#EFE9E5',
  disabledText: '#705F64',
  link: '#85304E',
  controlBorder: '#896C78',
  primaryOutline: '#9B3E60',
  primaryPressed: '#85304E',
  selectedSurface: '#FFE1CB',
  selectedText: '#684137',
  focusRing: '#075E83',
  overlay: '#00000066',
  danger: '#B91C1C',
  warning: '#854D0E',
  warningSurface: '#FFF3CD',
  info: '#075E83',
  infoSurface: '#E8F3F8',
  success: '#166534',
  transfer: '#075E83',
  chart1: '#075E83',
  chart2: '#166534',
  chart3: '#9A3412',
  chart4: '#6B46A0',
  chart5: '#854D0E',
};

/** The colors of the app in one theme. */
export type ThemePalette = Readonly<typeof lightTheme>;

/**
 * The type comes from the keys of `lightTheme`, so a color added there must also be added here
 * before the code compiles. The palettes below get it through their spread instead.
 */
export const darkTheme: ThemePalette = {
  pocketCoral: '#593D3B',
  pocketMint: '#344D40',
  pocketBlue: '#334A56',
  pocketLilac: '#4B3C59',
  camera: '#793268',
  onCamera: '#FFFFFF',
  canvas: '#181518',
  surface: '#251F24',
  elevated: '#382A32',
  text: '#FAEDF0',
  muted: '#D2BBC2',
  primary: '#F5AAC5',
  onPrimary: '#331621',
  border: '#896C78',
  expense: '#FF9CB4',
  income: '#78DDB6',
  dangerSurface: '#42212E',
  successSurface: '#173B30',
  disabledSurface: '#362E34',
  disabledText: '#BDAAB3',
  link: '#F5AAC5',
  controlBorder: '#BDAAB3',
  primaryOutline: '#F5AAC5',
  primaryPressed: '#E299B3',
  selectedSurface: '#382A32',
  selectedText: '#FAEDF0',
  focusRing: '#8ED5FA',
  overlay: '#00000099',
  danger: '#FFAAA5',
  warning: '#F4D278',
  warningSurface: '#3D321D',
  info: '#8ED5FA',
  infoSurface: '#20323D',
  success: '#86D9A0',
  transfer: '#8ED5FA',
  chart1: '#8ED5FA',
  chart2: '#86D9A0',
  chart3: '#FDBA8C',
  chart4: '#C7AEF0',
  chart5: '#F4D278',
};

/**
 * The spread has to come first, so that the colors listed after it win. Colors that aren't listed
 * come from Rose: `expense` stays `#9F2545`, for example. A change to `lightTheme` therefore also
 * reaches Paper, Nomad and Ocean wherever they don't replace the color. `screenTokens.ts` reads
 * this palette directly, whatever scheme is selected.
 */
export const paperLight: ThemePalette = {
  ...lightTheme,
  pocketCoral: '#FFB4A2',
  pocketMint: '#BCE0B4',
  pocketBlue: '#B8D8E2',
  pocketLilac: '#DDCBE8',
  canvas: '#FFF8ED',
  surface: '#FFFCF5',
  elevated: '#FBEBDD',
  text: '#302132',
  muted: '#72636E',
  primary: '#793268',
  border: '#EADDD5',
  link: '#793268',
  controlBorder: '#94818D',
  primaryOutline: '#793268',
  primaryPressed: '#622653',
  selectedSurface: '#FDE6D8',
  selectedText: '#793268',
  chart1: '#793268',
};

/**
 * Unlike `paperLight`, this keeps the four pocket colors of its base theme. `chart1` repeats the
 * primary color and has to be changed together with it.
 */
export const paperDark: ThemePalette = {
  ...darkTheme,
  canvas: '#211C23',
  surface: '#302732',
  elevated: '#3B303D',
  text: '#F7EEE7',
  muted: '#C6B6C4',
  primary: '#E4A3D3',
  onPrimary: '#302132',
  border: '#534452',
  link: '#E4A3D3',
  controlBorder: '#A58EA0',
  primaryOutline: '#E4A3D3',
  primaryPressed: '#D38FC1',
  selectedSurface: '#503C50',
  selectedText: '#F3C3E7',
  chart1: '#E4A3D3',
};

/**
 * The primary color is a pale tan, so `onPrimary` is dark here, and `primaryOutline` is a darker
 * brown that `getReadableColor` uses in its place. `chart1` isn't replaced, so the first chart
 * color stays the blue `#075E83` instead of following the primary color.
 */
export const nomadLight: ThemePalette = {
  ...lightTheme,
  canvas: '#FFFDF7',
  elevated: '#F3E7D7',
  text: '#302419',
  muted: '#685E52',
  primary: '#D4A373',
  onPrimary: '#302419',
  border: '#E5DACC',
  expense: '#9A3412',
  income: '#166534',
  dangerSurface: '#FDECEC',
  successSurface: '#EAF4EB',
  disabledSurface: '#EEE8DF',
  disabledText: '#74695C',
  link: '#075E83',
  controlBorder: '#8E8173',
  primaryOutline: '#87613E',
  primaryPressed: '#C49260',
  selectedSurface: '#F3E7D7',
  selectedText: '#684522',
};

/**
 * On dark backgrounds the tan is readable as it is. `primaryOutline` equals `primary`, so
 * `getReadableColor` returns the same color.
 */
export const nomadDark: ThemePalette = {
  ...darkTheme,
  canvas: '#191814',
  surface: '#24221D',
  elevated: '#333026',
  text: '#F7F1E7',
  muted: '#C5BAAA',
  primary: '#D4A373',
  onPrimary: '#302419',
  border: '#4E483D',
  expense: '#FDBA8C',
  income: '#86D9A0',
  dangerSurface: '#412725',
  successSurface: '#203626',
  disabledSurface: '#343128',
  disabledText: '#B9AE9E',
  link: '#8ED5FA',
  controlBorder: '#A99A85',
  primaryOutline: '#D4A373',
  primaryPressed: '#C49260',
  selectedSurface: '#3A3025',
  selectedText: '#F0C89F',
};

/**
 * Only the accent, selection and `elevated` colors differ from Rose. The canvas, surface and text
 * colors are inherited, so edits to them in `lightTheme` show up here too.
 */
export const oceanLight: ThemePalette = {
  ...lightTheme,
  elevated: '#DCEFFA',
  primary: '#075E83',
  link: '#075E83',
  primaryOutline: '#075E83',
  primaryPressed: '#064A67',
  selectedSurface: '#DCEFFA',
  selectedText: '#102B3A',
};

/**
 * `onPrimary` is replaced together with `primary`, because the inherited `#331621` is a dark red
 * tone chosen for the pink of the base theme.
 */
export const oceanDark: ThemePalette = {
  ...darkTheme,
  elevated: '#193646',
  primary: '#8ED5FA',
  onPrimary: '#102B3A',
  link: '#8ED5FA',
  primaryOutline: '#8ED5FA',
  primaryPressed: '#7AC4E9',
  selectedSurface: '#193646',
  selectedText: '#DCEFFA',
};

/** Replaces the primary color with a color that is easier to read. */
export const getReadableColor = <Color>(color: Color, { primary, primaryOutline }: ThemePalette) =>
  color === primary ? primaryOutline : color;

/**
 * The keys are the ids that `resolveColorScheme` accepts. Renaming a key makes the old id resolve
 * to "paper". An entry added here also extends `ColorSchemeId` and `colorSchemeIds`, and it needs
 * both a light and a dark palette for the tests to pass.
 */
export const colorSchemes = {
  paper: { name: 'TanDry Paper', light: paperLight, dark: paperDark },
  nomad: { name: 'Nomad', light: nomadLight, dark: nomadDark },
  rose: { name: 'Rose', light: lightTheme, dark: darkTheme },
  ocean: { name: 'Ocean', light: oceanLight, dark: oceanDark },
} as const;

export type ColorSchemeId = keyof typeof colorSchemes;

/**
 * `Object.keys` is typed as `string[]`, hence the cast. The order is that of the object above:
 * paper, nomad, rose, ocean.
 */
export const colorSchemeIds = Object.keys(colorSchemes) as ColorSchemeId[];

/** Returns the id of the color scheme, or "paper" if it is unknown. */
export function resolveColorScheme(id?: string | null): ColorSchemeId {
  // Comparing with the list accepts exact ids only. "Paper", an empty string, null and undefined
  // match nothing, and neither does "toString", which an `in` check on the object would find on
  // its prototype.
  return colorSchemeIds.find((known) => known === id) ?? 'paper';
}

/** Adds the older names of some colors, because many styles still use them. */
export function mobileThemeColors(palette: ThemePalette) {
  // Judges the palette by the red channel of its canvas: `#FFF8ED` starts with FF, which is 255
  // and counts as light, while `#211C23` starts with 21, which is 33 and counts as dark. A canvas
  // with an alpha part fails the pattern and counts as dark.
  const isLightPalette =
    /^#[0-9a-f]{6}$/i.test(palette.canvas) && Number.parseInt(palette.canvas.slice(1, 3), 16) > 200;
  // None of the added names exists in `ThemePalette`, so the spread loses no color. `peach` and
  // `coral` both become `elevated`; the stronger coral stays available as `pocketCoral`. `paper`
  // is pure white in light palettes but follows `surface` in dark ones, such as `#302732` in
  // Paper.
  return {
    ...palette,
    paper: isLightPalette ? '#FFFFFF' : palette.surface,
    cream: palette.canvas,
    white: palette.surface,
    peach: palette.elevated,
    coral: palette.elevated,
    mauve: palette.primary,
    ink: palette.text,
    line: palette.border,
  };
}

/**
 * Derived from the function, so a name added to its result is available to `makeStyles` functions
 * without a second edit.
 */
export type MobileColors = Readonly<ReturnType<typeof mobileThemeColors>>;
