/*
 * Shows how many lessons are completed, as text and as a bar, next to the experience points. It
 * keeps no state: the numbers come from the caller and are shown as given.
 */
import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { Chip } from '@/src/design/Chip';
import { ProgressBar } from '@/src/design/ProgressBar';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { LearningCard } from '../LearningCard';

export function LearningProgressCard({ done, total, xp }: { done: number; total: number; xp: number }) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('learning');
  // Translated once and used twice, so the visible text and the label of the progress bar cannot
  // differ.
  const lessonsDone = t('lessonsDone', { done, total });
  return (
    <LearningCard style={styles.card}>
      <View style={styles.row}>
        <TandryText style={styles.done}>{lessonsDone}</TandryText>
        <Chip label={t('learningXp', { count: xp })} style={styles.xp} />
      </View>
      <ProgressBar label={lessonsDone} value={done} max={total} />
    </LearningCard>
  );
}

/**
 * The text grows to push the chip to the end of the row. If both do not fit, the chip wraps to the
 * next line.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: { gap: 12 },
    row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
    done: { ...figmaType.bodyStrong, flexGrow: 1, color: colors.text },
    xp: { alignSelf: 'center' },
  });
