import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { ProgressBar } from '@/src/design/ProgressBar';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import type { ForecastShortfall } from './monthForecast';

/** How many of the days that a forecast needs have been recorded. */
export function HistoryProgress({ historyDays, neededDays: need }: ForecastShortfall) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('forecast');
  // Somebody may have more than enough of them, and still lack a month to compare with.
  const have = Math.min(historyDays, need);
  const words = t('progress', { have, need });
  return (
    <View style={styles.progress}>
      <ProgressBar label={words} now={have} total={need} />
      <TandryText aria-hidden style={styles.words}>
        {words}
      </TandryText>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    progress: { alignSelf: 'stretch', gap: 6 },
    words: { ...figmaType.captionStrong, color: colors.muted },
  });
