import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { getContentWidth } from '@/src/design/contentWidth';
import { figmaShadow } from '@/src/design/figmaShadow';
import { fitFontSize } from '@/src/design/fitFontSize';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import type { PaperArtId } from '@/src/design/paperAssets';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType } from '@/src/design/tokens';

interface WalletTotalPouchProps {
  label: string;
  /** The total amounts as text, with one line for each currency. */
  total: string;
  lines?: number;
  footer: string;
  art?: PaperArtId;
}

/** Leaves space for the image on the right. */
const textMargins = { left: 24, right: 100 };

/** Shows the total amount of all wallets. */
export function WalletTotalPouch({
  label,
  total,
  lines = 1,
  footer,
  art = 'savings',
}: WalletTotalPouchProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { width, fontScale } = useWindowDimensions();
  const maxTextWidth = (getContentWidth(width) - textMargins.left - textMargins.right) / fontScale;
  const currencyLineCount = Math.max(1, lines);
  return (
    <View style={[styles.pouch, { minHeight: 136 + 40 * (currencyLineCount - 1) }]}>
      <View aria-hidden style={styles.stitchedBorder} />
      <TandryText style={styles.label}>{label}</TandryText>
      <TandryText
        numberOfLines={currencyLineCount}
        adjustsFontSizeToFit
        minimumFontScale={0.6}
        style={[styles.total, { fontSize: fitFontSize(total, figmaType.amountHero.fontSize, maxTextWidth) }]}
      >
        {total}
      </TandryText>
      <TandryText style={styles.footer}>{footer}</TandryText>
      <PaperArt id={art} style={[styles.art, art === 'bloom' && styles.wideArt]} />
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    pouch: {
      marginBottom: 8,
      paddingTop: 24,
      paddingBottom: 20,
      paddingLeft: textMargins.left,
      paddingRight: textMargins.right,
      borderRadius: figmaRadii.pouch,
      borderBottomLeftRadius: figmaRadii.pouchCorner,
      backgroundColor: colors.camera,
      ...figmaShadow('camera', '#000000'),
    },
    stitchedBorder: {
      ...StyleSheet.absoluteFill,
      margin: 8,
      borderWidth: 1.5,
      borderStyle: 'dashed',
      borderColor: colors.onCamera,
      borderRadius: 25,
      borderBottomLeftRadius: 10,
      pointerEvents: 'none',
    },
    label: { ...figmaType.captionStrong, color: colors.onCamera },
    total: { ...figmaType.amountHero, marginTop: 2, color: colors.onCamera, fontVariant: ['tabular-nums'] },
    footer: { ...figmaType.bodySmall, marginTop: 12, color: colors.onCamera },
    art: { position: 'absolute', right: -8, bottom: 0, width: 96, height: 96, pointerEvents: 'none' },
    wideArt: { width: 128 },
  });
