import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { Overline } from '@/src/design/Overline';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType } from '@/src/design/tokens';
import { formatShortAmount } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import { inMillions } from './monthInsights';

interface WeekColumnsProps {
  weeks: number[];
  /** The week that today lies in, from 0. */
  current: number | null;
  hidden: boolean;
}

const track = 52;

export function WeekColumns({ weeks, current, hidden }: WeekColumnsProps) {
  const { styles, theme } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  const largest = Math.max(1, ...weeks);
  const weekText = (amount: number) =>
    amount < 1_000_000 ? formatShortAmount(amount) : t('{{value}}tr', { value: inMillions(amount) });
  return (
    <View style={styles.block}>
      <Overline>{t('Nhịp 4 tuần')}</Overline>
      <View style={styles.row}>
        {weeks.map((amount, week) => {
          const now = week === current;
          const height = amount > 0 ? Math.max(13, Math.round((amount / largest) * track)) : 0;
          return (
            <View key={week} accessible style={styles.column}>
              <TandryText style={styles.amount}>{hidden ? '••' : weekText(amount)}</TandryText>
              <View style={[styles.track, now && styles.currentTrack]}>
                <View
                  style={[
                    styles.fill,
                    theme === 'dark' && styles.fillInDark,
                    now && styles.currentFill,
                    { height },
                  ]}
                />
              </View>
              <TandryText style={[styles.name, now && styles.currentName]}>
                {t('Tuần {{week}}', { week: week + 1 })}
              </TandryText>
            </View>
          );
        })}
      </View>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    block: { gap: 12 },
    row: { flexDirection: 'row', gap: 12 },
    column: { flex: 1, alignItems: 'center', gap: 6 },
    amount: { ...figmaType.captionStrong, color: colors.text },
    track: {
      alignSelf: 'stretch',
      height: track,
      justifyContent: 'flex-end',
      overflow: 'hidden',
      borderRadius: figmaRadii.tile,
      backgroundColor: colors.disabledSurface,
    },
    currentTrack: { backgroundColor: colors.selectedSurface },
    fill: { borderRadius: figmaRadii.tile, backgroundColor: colors.pocketLilac },
    // The dark palette's lilac is nearly the colour of its borders.
    fillInDark: { backgroundColor: colors.controlBorder },
    currentFill: { backgroundColor: colors.primary },
    name: { ...figmaType.tab, color: colors.muted },
    currentName: { ...figmaType.tabActive, color: colors.primary },
  });
