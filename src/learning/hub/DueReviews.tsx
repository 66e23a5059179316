/*
 * Renders one card with an entry for each due review whose lesson can be found, and nothing at all
 * when no review is due. A review holds just a lesson ID and a delay in days, so the title comes
 * from the lesson list. Pressing the button hands the lesson, the press event and the delay back
 * to the parent, which opens the lesson.
 */
import { type GestureResponderEvent, StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import { Overline } from '@/src/design/Overline';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { LearningCard } from '../LearningCard';
import type { BlockLesson } from '../lessonBlocks';
import type { ReviewDelayInDays } from '../progress/learningDays';
import type { DueReview } from '../progress/lessonProgress';

interface DueReviewsProps {
  reviews: readonly DueReview[];
  lessons: readonly BlockLesson[];
  disabled: boolean;
  /**
   * The delay must be passed along with the lesson, because it is what tells the parent to open a
   * review and not the normal lesson.
   */
  onOpen: (
    lesson: BlockLesson,
    press: GestureResponderEvent | undefined,
    reviewDelay: ReviewDelayInDays,
  ) => void;
}

/** Lists the lessons that are due for review. */
export function DueReviews({ reviews, lessons, disabled, onOpen }: DueReviewsProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('learning');
  if (reviews.length === 0) return null;
  return (
    <LearningCard style={styles.card}>
      <Overline muted={false}>{t('reviewTitle')}</Overline>
      {reviews.map(({ lessonId, offset }) => {
        // A review whose lesson isn't in the current list is skipped, since there would be no
        // title to show and nothing to open.
        const lesson = lessons.find((candidate) => candidate.lessonId === lessonId);
        if (!lesson) return null;
        // The key includes the delay, so two reviews of the same lesson with different delays
        // don't collide.
        return (
          <View key={`${lessonId} ${offset}`} style={styles.review}>
            <TandryText style={styles.title}>{lesson.title}</TandryText>
            <TandryText style={styles.meta}>{t('reviewDueMeta', { days: offset })}</TandryText>
            <FigmaButton
              variant="outline"
              label={t('reviewOpen')}
              disabled={disabled}
              onPress={(press?: GestureResponderEvent) => onOpen(lesson, press, offset)}
              style={styles.button}
            />
          </View>
        );
      })}
    </LearningCard>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: { gap: 16 },
    review: { gap: 2 },
    title: { ...figmaType.bodyStrong, color: colors.text },
    meta: { ...figmaType.bodySmall, color: colors.muted },
    button: { alignSelf: 'flex-start', marginTop: 8 },
  });
