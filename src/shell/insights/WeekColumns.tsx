import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { Overline } from '@/src/design/Overline';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType } from '@/src/design/tokens';
import { formatShortAmount } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import { formatMillions } from './monthInsights';

interface WeekColumnsProps {
  weeklyExpenses: number[];
  /** The position of the current week in the chart, or null if the chart shows another month. */
  currentWeekIndex: number | null;
  areAmountsHidden: boolean;
}

const trackHeight = 52;

export function WeekColumns({ weeklyExpenses, currentWeekIndex, areAmountsHidden }: WeekColumnsProps) {
  const { styles, theme } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  const largestExpense = Math.max(1, ...weeklyExpenses);
  const formatWeekAmount = (amount: number) =>
    amount < 1_000_000 ? formatShortAmount(amount) : t('{{value}}tr', { value: formatMillions(amount) });
  return (
    <View style={styles.block}>
      <Overline>{t('Nhịp 4 tuần')}</Overline>
      <View style={styles.row}>
        {weeklyExpenses.map((amount, week) => {
          const isCurrentWeek = week === currentWeekIndex;
          const height = amount > 0 ? Math.max(13, Math.round((amount / largestExpense) * trackHeight)) : 0;
          return (
            <View key={week} accessible style={styles.column}>
              <TandryText style={styles.amount}>
                {areAmountsHidden ? '••' : formatWeekAmount(amount)}
              </TandryText>
              <View style={[styles.track, isCurrentWeek && styles.currentTrack]}>
                <View
                  style={[
                    styles.fill,
                    theme === 'dark' && styles.fillInDark,
                    isCurrentWeek && styles.currentFill,
                    { height },
                  ]}
                />
              </View>
              <TandryText style={[styles.name, isCurrentWeek && styles.currentName]}>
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
      height: trackHeight,
      justifyContent: 'flex-end',
      overflow: 'hidden',
      borderRadius: figmaRadii.tile,
      backgroundColor: colors.disabledSurface,
    },
    currentTrack: { backgroundColor: colors.selectedSurface },
    fill: { borderRadius: figmaRadii.tile, backgroundColor: colors.pocketLilac },
    // In the dark theme, the usual color is hard to see.
    fillInDark: { backgroundColor: colors.controlBorder },
    currentFill: { backgroundColor: colors.primary },
    name: { ...figmaType.tab, color: colors.muted },
    currentName: { ...figmaType.tabActive, color: colors.primary },
  });
