import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { getContentWidth } from '@/src/design/contentWidth';
import { fitFontSize } from '@/src/design/fitFontSize';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaColors, figmaRadii, figmaType } from '@/src/design/tokens';

const textsByLanguage = {
  vi: { remaining: 'Còn có thể chi', days: 'ngày nữa', spent: 'Đã chi', over: 'Vượt hạn mức' },
  en: { remaining: 'Left to spend', days: 'days left', spent: 'Spent', over: 'Over budget' },
};

interface PlanningHeroProps {
  language: string;
  /** The total limit of all budgets. Null if it is unknown. */
  planned: number | null;
  spent: number | null;
  remaining: number | null;
  /** The number of days left in the current month. Null for other months. */
  daysLeft: number | null;
  formatMoney: (amount: number) => string;
}

/** Shows how much money is left in all budgets of the month. */
export function PlanningHero({
  language,
  planned,
  spent,
  remaining,
  daysLeft,
  formatMoney,
}: PlanningHeroProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { width, fontScale } = useWindowDimensions();
  const availableWidth = (getContentWidth(width) - cardPadding - illustrationWidth) / fontScale;
  const heroTexts = language.startsWith('vi') ? textsByLanguage.vi : textsByLanguage.en;
  const usedFraction = planned && spent !== null ? Math.min(1, Math.max(0, spent / planned)) : 0;
  const formatAmount = (value: number | null) => (value === null ? '—' : formatMoney(value));
  const amount = formatAmount(remaining);
  const caption = remaining !== null && remaining < 0 ? heroTexts.over : heroTexts.remaining;
  return (
    <View
      accessible
      accessibilityLabel={remaining === null ? heroTexts.remaining : `${heroTexts.remaining} ${amount}`}
      style={styles.card}
    >
      <View aria-hidden style={styles.dashedBorder} />
      <TandryText style={styles.caption}>
        {daysLeft === null ? caption : `${caption} · ${daysLeft} ${heroTexts.days}`}
      </TandryText>
      <TandryText
        numberOfLines={1}
        adjustsFontSizeToFit
        style={[
          styles.amount,
          { fontSize: fitFontSize(amount, figmaType.amountHero.fontSize, availableWidth) },
        ]}
      >
        {amount}
      </TandryText>
      <View style={styles.track}>
        <View style={[styles.used, { width: `${Math.round(usedFraction * 100)}%` }]} />
      </View>
      <TandryText style={[styles.caption, styles.besideArt]}>
        {`${heroTexts.spent} ${formatAmount(spent)} / ${formatAmount(planned)}`}
      </TandryText>
      <PaperArt id="saveJar" style={styles.art} />
    </View>
  );
}

const cardPadding = 22;
const illustrationWidth = 100;

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: {
      paddingVertical: 22,
      paddingHorizontal: cardPadding,
      borderRadius: figmaRadii.pouch,
      borderBottomLeftRadius: figmaRadii.pouchCorner,
      backgroundColor: colors.camera,
    },
    dashedBorder: {
      ...StyleSheet.absoluteFill,
      margin: 7,
      borderWidth: 1.5,
      borderStyle: 'dashed',
      borderColor: '#FFFFFF80',
      borderRadius: figmaRadii.pouch - 7,
      borderBottomLeftRadius: figmaRadii.pouchCorner - 7,
      pointerEvents: 'none',
    },
    caption: { ...figmaType.captionStrong, color: colors.onCamera, opacity: 0.85 },
    amount: { ...figmaType.amountHero, marginTop: 2, color: colors.onCamera, fontVariant: ['tabular-nums'] },
    track: {
      height: 8,
      marginTop: 12,
      marginBottom: 8,
      marginRight: illustrationWidth - cardPadding,
      borderRadius: 4,
      overflow: 'hidden',
      backgroundColor: '#FFFFFF40',
    },
    // The card is always dark, so the bar needs a light color.
    used: { height: 8, borderRadius: 4, backgroundColor: figmaColors.pocketCoral },
    besideArt: { marginRight: illustrationWidth - cardPadding },
    art: { position: 'absolute', right: 6, bottom: 0, width: 104, height: 96, pointerEvents: 'none' },
  });
