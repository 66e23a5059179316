import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useMobileStyles } from '@/src/design/appearance';
import { Chip } from '@/src/design/Chip';
import { columnWidth } from '@/src/design/contentWidth';
import { figmaShadow } from '@/src/design/figmaShadow';
import { fitFontSize } from '@/src/design/fitFontSize';
import { maxPaperScale, usePaperScale } from '@/src/design/illustrationScale';
import { isTextLarge } from '@/src/design/isTextLarge';
import { backgroundStyle } from '@/src/design/memoizeStyle';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import { resolvePaperAsset } from '@/src/design/paperAssets';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType } from '@/src/design/tokens';
import { isNearLimit } from './budgetUsage';
import type { PocketAppearance } from './pocketAppearance';

/** Of the row: two cards and some air between them, or one card in large letters. */
const cardShare = () => (isTextLarge() ? 1 : 0.48);
const besideAmount = 27;

interface PocketFolderCardProps {
  name: string;
  appearance: PocketAppearance;
  remainingLabel: string;
  remaining: string;
  /** Of the limit; may be below 0 or above 100. */
  percent: number;
  usedLabel: string;
  nearLabel: string;
  accessibilityLabel: string;
  onPress: () => void;
  /** Two cards share a row, unless a width is given. */
  width?: number;
}

/** One budget as a folder of coloured paper, with what is left in it. */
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
  const growth = usePaperScale();
  const column = columnWidth(useWindowDimensions().width);
  const across = width ? width * growth : column * cardShare();
  const room = (across - besideAmount) / growth;
  const paper = colors[appearance.tone];
  const near = isNearLimit(percent);
  return (
    <AccessiblePressable
      onPress={onPress}
      accessibilityLabel={accessibilityLabel}
      clipFeedback={false}
      style={[styles.card, { width: width ? across : `${cardShare() * 100}%` }]}
    >
      <View style={[styles.tab, backgroundStyle(paper)]}>
        <TandryText numberOfLines={1} maxFontSizeMultiplier={maxPaperScale} style={styles.name}>
          {name}
        </TandryText>
      </View>
      <View style={[styles.body, { backgroundColor: paper, borderColor: paper }]}>
        <PaperArt id={resolvePaperAsset(appearance.assetId)} style={styles.sticker} />
        <TandryText maxFontSizeMultiplier={maxPaperScale} style={styles.left}>
          {remainingLabel}
        </TandryText>
        <TandryText
          numberOfLines={1}
          adjustsFontSizeToFit
          maxFontSizeMultiplier={maxPaperScale}
          style={[styles.amount, { fontSize: fitFontSize(remaining, figmaType.amountPocket.fontSize, room) }]}
        >
          {remaining}
        </TandryText>
        <View style={[styles.bar, theme === 'dark' && styles.barInDark]}>
          <View
            style={[
              styles.used,
              near && styles.usedNear,
              { width: `${Math.min(100, Math.max(0, percent))}%` },
            ]}
          />
        </View>
        <TandryText numberOfLines={1} maxFontSizeMultiplier={maxPaperScale} style={styles.share}>
          {usedLabel}
        </TandryText>
        {near ? <Chip tone="warning" size="small" label={nearLabel} /> : null}
      </View>
    </AccessiblePressable>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: { minHeight: 188 },
    tab: {
      alignSelf: 'flex-start',
      // Ends where the body's round corner begins, and lies over its shadow.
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
      // The amount begins below the sticker.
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
    left: { ...figmaType.bodySmall, color: colors.text },
    amount: { ...figmaType.amountPocket, color: colors.text, fontVariant: ['tabular-nums'] },
    bar: {
      width: '100%',
      height: 6,
      marginVertical: 4,
      borderRadius: 3,
      overflow: 'hidden',
      backgroundColor: '#FFFFFF99',
    },
    // Or the light ink of the used part would be lost on it.
    barInDark: { backgroundColor: '#FFFFFF33' },
    used: { height: 6, borderRadius: 3, backgroundColor: colors.text },
    usedNear: { backgroundColor: colors.warning },
    share: { ...figmaType.tab, color: colors.text },
  });
