import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { Chip } from '@/src/design/Chip';
import { figmaShadow } from '@/src/design/figmaShadow';
import { fittingSize } from '@/src/design/fittingSize';
import { backgroundOf } from '@/src/design/keptStyle';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import { resolvePaperAsset } from '@/src/design/paperAssets';
import { Skeleton } from '@/src/design/Skeleton';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import type { PocketAppearance } from '@/src/planning/pocketAppearance';
import { moneyText } from './homeFigures';
import { largestGrowth, usePaperGrowth } from './paperGrowth';
import type { PocketFigures } from './pocketFigures';

const width = 148;

interface PocketCardProps {
  name: string;
  look: PocketAppearance;
  figures: PocketFigures;
  onPress: () => void;
}

/** One budget as a folder of coloured paper, with what is left in it. */
export function PocketCard({ name, look, figures, onPress }: PocketCardProps) {
  const { colors, theme, styles } = useMobileStyles(makeStyles);
  const { language } = useAppTheme();
  const { t } = useTranslation('overview');
  const { limit, remaining, percent, near } = figures;
  const growth = usePaperGrowth();
  const paper = colors[look.tone];
  const left = remaining === null ? '—' : moneyText(remaining, language, 'VND');
  return (
    <AccessiblePressable
      onPress={onPress}
      accessibilityLabel={`${name}, ${left} ${t('homeBudgetLeft')}`}
      clipFeedback={false}
      style={[styles.card, { width: width * growth }]}
    >
      <View style={[styles.tab, backgroundOf(paper)]}>
        <TandryText numberOfLines={1} maxFontSizeMultiplier={largestGrowth} style={styles.name}>
          {name}
        </TandryText>
      </View>
      <View style={[styles.body, { backgroundColor: paper, borderColor: paper }]}>
        <PaperArt id={resolvePaperAsset(look.assetId)} style={styles.sticker} />
        <TandryText maxFontSizeMultiplier={largestGrowth} style={styles.left}>
          {t('homeBudgetLeft')}
        </TandryText>
        <TandryText
          numberOfLines={1}
          adjustsFontSizeToFit
          maxFontSizeMultiplier={largestGrowth}
          style={[
            styles.amount,
            { fontSize: fittingSize(left, figmaType.amountPocket.fontSize, width - 27) },
          ]}
        >
          {left}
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
        <TandryText numberOfLines={1} maxFontSizeMultiplier={largestGrowth} style={styles.share}>
          {t('homeBudgetUsed', { percent, limit: moneyText(limit, language, 'VND') })}
        </TandryText>
        {near ? <Chip tone="warning" size="small" label={t('homeBudgetNear')} /> : null}
      </View>
    </AccessiblePressable>
  );
}

export function PocketSkeleton() {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.waiting}>
      <Skeleton width={32} height={32} radius={figmaRadii.tile} />
      <Skeleton width={64} height={8} />
      <Skeleton width={92} height={14} />
      <Skeleton width={116} height={4} />
    </View>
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

    waiting: {
      width,
      height: 188,
      justifyContent: 'flex-end',
      gap: 10,
      padding: 14,
      borderWidth: 1,
      borderColor: colors.border,
      borderRadius: figmaRadii.card,
      borderBottomRightRadius: 12,
      backgroundColor: colors.surface,
    },
  });
