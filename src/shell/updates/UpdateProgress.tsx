import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { useTranslation } from '@/src/i18n/translator';

export function UpdateProgress({ percent }: { percent: number }) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('updates');
  return (
    <View
      accessible
      accessibilityRole="progressbar"
      accessibilityLabel={t('progress')}
      accessibilityValue={{ min: 0, max: 100, now: percent }}
      style={styles.track}
    >
      <View style={[styles.done, { width: `${percent}%` }]} />
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    track: {
      alignSelf: 'stretch',
      height: 6,
      borderRadius: 3,
      overflow: 'hidden',
      backgroundColor: colors.elevated,
    },
    done: { height: '100%', borderRadius: 3, backgroundColor: colors.primary },
  });
