import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { columnWidth } from '@/src/design/contentWidth';
import { fitFontSize } from '@/src/design/fitFontSize';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaColors, figmaRadii, figmaType } from '@/src/design/tokens';

const words = {
  vi: { remaining: 'Còn có thể chi', days: 'ngày nữa', spent: 'Đã chi', over: 'Vượt hạn mức' },
  en: { remaining: 'Left to spend', days: 'days left', spent: 'Spent', over: 'Over budget' },
};

interface PlanningHeroProps {
  language: string;
  /** Null while it cannot be counted, like the two below. */
  planned: number | null;
  spent: number | null;
  remaining: number | null;
  /** Of the current month; null for any other. */
  daysLeft: number | null;
  formatMoney: (amount: number) => string;
}

/** The jar of the month: what all pockets together still hold. */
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
  const room = (columnWidth(width) - inset - artWidth) / fontScale;
  const copy = language.startsWith('vi') ? words.vi : words.en;
  const used = planned && spent !== null ? Math.min(1, Math.max(0, spent / planned)) : 0;
  const figure = (sum: number | null) => (sum === null ? '—' : formatMoney(sum));
  const amount = figure(remaining);
  const caption = remaining !== null && remaining < 0 ? copy.over : copy.remaining;
  return (
    <View
      accessible
      accessibilityLabel={remaining === null ? copy.remaining : `${copy.remaining} ${amount}`}
      style={styles.card}
    >
      <View aria-hidden style={styles.stitch} />
      <TandryText style={styles.caption}>
        {daysLeft === null ? caption : `${caption} · ${daysLeft} ${copy.days}`}
      </TandryText>
      <TandryText
        numberOfLines={1}
        adjustsFontSizeToFit
        style={[styles.amount, { fontSize: fitFontSize(amount, figmaType.amountHero.fontSize, room) }]}
      >
        {amount}
      </TandryText>
      <View style={styles.track}>
        <View style={[styles.used, { width: `${Math.round(used * 100)}%` }]} />
      </View>
      <TandryText style={[styles.caption, styles.besideArt]}>
        {`${copy.spent} ${figure(spent)} / ${figure(planned)}`}
      </TandryText>
      <PaperArt id="saveJar" style={styles.art} />
    </View>
  );
}

const inset = 22;
const artWidth = 100;

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: {
      paddingVertical: 22,
      paddingHorizontal: inset,
      borderRadius: figmaRadii.pouch,
      borderBottomLeftRadius: figmaRadii.pouchCorner,
      backgroundColor: colors.camera,
    },
    stitch: {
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
      marginRight: artWidth - inset,
      borderRadius: 4,
      overflow: 'hidden',
      backgroundColor: '#FFFFFF40',
    },
    // The card is as dark in every theme, so the fill stays as light.
    used: { height: 8, borderRadius: 4, backgroundColor: figmaColors.pocketCoral },
    besideArt: { marginRight: artWidth - inset },
    art: { position: 'absolute', right: 6, bottom: 0, width: 104, height: 96, pointerEvents: 'none' },
  });
