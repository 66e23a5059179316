import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useMobileStyles } from '@/src/design/appearance';
import { Chip } from '@/src/design/Chip';
import { getContentWidth } from '@/src/design/contentWidth';
import { figmaShadow } from '@/src/design/figmaShadow';
import { fitFontSize } from '@/src/design/fitFontSize';
import { maxIllustrationScale, useIllustrationScale } from '@/src/design/illustrationScale';
import { isTextLarge } from '@/src/design/isTextLarge';
import { getBackgroundStyle } from '@/src/design/memoizeStyle';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import { resolvePaperAsset } from '@/src/design/paperAssets';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType } from '@/src/design/tokens';
import { isNearLimit } from './budgetUsage';
import type { PocketAppearance } from './pocketAppearance';

/** Two cards fit in a row, or only one if the text is large. */
const getCardWidthShare = () => (isTextLarge() ? 1 : 0.48);
const totalHorizontalPadding = 27;

interface PocketFolderCardProps {
  name: string;
  appearance: PocketAppearance;
  remainingLabel: string;
  remaining: string;
  /** How much of the limit is used, in percent. */
  percent: number;
  usedLabel: string;
  nearLabel: string;
  accessibilityLabel: string;
  onPress: () => void;
  /** The width of the card. By default, two cards fit in a row. */
  width?: number;
}

/** Shows a budget as a colored paper folder, with the remaining amount. */
export function PocketFolderCard({
  name,
  appearance,
  remainingLabel,
  remaining,
  percent,
  usedLabel,
  nearLabel,
  accessibilityLabel,
  onPress,
  width,
}: PocketFolderCardProps) {
  const { colors, theme, styles } = useMobileStyles(makeStyles);
  const illustrationScale = useIllustrationScale();
  const rowWidth = getContentWidth(useWindowDimensions().width);
  const cardWidth = width ? width * illustrationScale : rowWidth * getCardWidthShare();
  const amountWidth = (cardWidth - totalHorizontalPadding) / illustrationScale;
  const paperColor = colors[appearance.tone];
  const isCloseToLimit = isNearLimit(percent);
  return (
    <AccessiblePressable
      onPress={onPress}
      accessibilityLabel={accessibilityLabel}
      clipFeedback={false}
      style={[styles.card, { width: width ? cardWidth : `${getCardWidthShare() * 100}%` }]}
    >
      <View style={[styles.tab, getBackgroundStyle(paperColor)]}>
        <TandryText numberOfLines={1} maxFontSizeMultiplier={maxIllustrationScale} style={styles.name}>
          {name}
        </TandryText>
      </View>
      <View style={[styles.body, { backgroundColor: paperColor, borderColor: paperColor }]}>
        <PaperArt id={resolvePaperAsset(appearance.assetId)} style={styles.sticker} />
        <TandryText maxFontSizeMultiplier={maxIllustrationScale} style={styles.remainingLabel}>
          {remainingLabel}
        </TandryText>
        <TandryText
          numberOfLines={1}
          adjustsFontSizeToFit
          maxFontSizeMultiplier={maxIllustrationScale}
          style={[
            styles.amount,
            { fontSize: fitFontSize(remaining, figmaType.amountPocket.fontSize, amountWidth) },
          ]}
        >
          {remaining}
        </TandryText>
        <View style={[styles.bar, theme === 'dark' && styles.barInDark]}>
          <View
            style={[
              styles.used,
              isCloseToLimit && styles.usedNearLimit,
              { width: `${Math.min(100, Math.max(0, percent))}%` },
            ]}
          />
        </View>
        <TandryText numberOfLines={1} maxFontSizeMultiplier={maxIllustrationScale} style={styles.usedLabel}>
          {usedLabel}
        </TandryText>
        {isCloseToLimit ? <Chip tone="warning" size="small" label={nearLabel} /> : null}
      </View>
    </AccessiblePressable>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: { minHeight: 188 },
    tab: {
      alignSelf: 'flex-start',
      // The folder's tab must not reach the rounded corner of the card.
      maxWidth: '84%',
      zIndex: 1,
      minHeight: 28,
      paddingHorizontal: 12,
      justifyContent: 'center',
      borderTopLeftRadius: figmaRadii.pocketTab,
      borderTopRightRadius: figmaRadii.pocketTab,
    },
    name: { ...figmaType.captionStrong, color: colors.text },
    body: {
      flexGrow: 1,
      minHeight: 162,
      marginTop: -2,
      padding: 12,
      // Leaves space for the picture above the amount.
      paddingTop: 46,
      justifyContent: 'flex-end',
      gap: 2,
      borderWidth: 1.5,
      borderRadius: figmaRadii.card,
      borderTopLeftRadius: 0,
      ...figmaShadow('paper'),
    },
    sticker: {
      position: 'absolute',
      right: 10,
      top: 6,
      width: 60,
      height: 60,
      transform: [{ rotate: '8deg' }],
      pointerEvents: 'none',
    },
    remainingLabel: { ...figmaType.bodySmall, color: colors.text },
    amount: { ...figmaType.amountPocket, color: colors.text, fontVariant: ['tabular-nums'] },
    bar: {
      width: '100%',
      height: 6,
      marginVertical: 4,
      borderRadius: 3,
      overflow: 'hidden',
      backgroundColor: '#FFFFFF99',
    },
    // The bar needs another background color in the dark theme.
    barInDark: { backgroundColor: '#FFFFFF33' },
    used: { height: 6, borderRadius: 3, backgroundColor: colors.text },
    usedNearLimit: { backgroundColor: colors.warning },
    usedLabel: { ...figmaType.tab, color: colors.text },
  });
