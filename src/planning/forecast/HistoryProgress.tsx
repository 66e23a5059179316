/*
 * Turns the two day counts of a forecast that lacks history into a progress bar with a line of
 * text below it.
 */
import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { ProgressBar } from '@/src/design/ProgressBar';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import type { ForecastShortfall } from './monthForecast';

/** Shows how many days with transactions there are, and how many the forecast needs. */
export function HistoryProgress({ historyDays, neededDays }: ForecastShortfall) {
  const { styles } = useMobileStyles(makeStyles);
  // For example, 26 recorded days with 14 needed give a full bar and the text for 14 of 14.
  const { t } = useTranslation('forecast');
  // Prevents texts such as "20 of 14 days".
  const recordedDays = Math.min(historyDays, neededDays);
  // The bar uses this text as its label. The visible copy is hidden from screen readers, so that
  // they don't read the same words twice.
  const text = t('progress', { have: recordedDays, need: neededDays });
  return (
    <View style={styles.progress}>
      <ProgressBar label={text} value={recordedDays} max={neededDays} />
      <TandryText aria-hidden style={styles.text}>
        {text}
      </TandryText>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    progress: { alignSelf: 'stretch', gap: 6 },
    text: { ...figmaType.captionStrong, color: colors.muted },
  });
