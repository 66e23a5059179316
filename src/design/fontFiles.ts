/** The font files for texts, by font family. */
export const paperFonts = {
  TandryDisplay: require('@/assets/fonts/nunito-400.ttf') as number,
  TandrySemibold: require('@/assets/fonts/nunito-600.ttf') as number,
  TandryBold: require('@/assets/fonts/nunito-700.ttf') as number,
  TandryExtraBold: require('@/assets/fonts/nunito-800.ttf') as number,
  TandryLatin: require('@/assets/fonts/fredoka.ttf') as number,
  TandryHandwriting: require('@/assets/fonts/playwrite-vn.ttf') as number,
};

/** The font that contains the app's icons. */
export const iconFont = { TandryIcons: require('@/assets/fonts/icons.ttf') as number };
