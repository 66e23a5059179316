/*
 * Renders the result of an answer as a notice, followed by a card with a sentence to remember if
 * there is one. The texts and tone arrive ready-made in the feedback object, so nothing is judged
 * here.
 */
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { Notice } from '@/src/design/Notice';
import { Overline } from '@/src/design/Overline';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { useTranslation } from '@/src/i18n/translator';
import { LearningCard } from '../LearningCard';
import type { Feedback } from './feedback';

interface AnswerFeedbackProps {
  feedback: Feedback;
  /**
   * Attached to the outermost view, so the parent receives the position and size of the notice and
   * card together.
   */
  onLayout: (event: LayoutChangeEvent) => void;
}

/** Shows whether the user's answer is correct, with an explanation. */
export function AnswerFeedback({ feedback, onLayout }: AnswerFeedbackProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('learning');
  // A missing or empty sentenceToRemember leaves out the whole card, including its heading.
  const { tone, title, body, sentenceToRemember } = feedback;
  return (
    <View onLayout={onLayout} style={styles.feedback}>
      <Notice hasLargeText tone={tone} title={title} body={body} liveRegion="polite" />
      {sentenceToRemember ? (
        <LearningCard>
          <Overline>{t('rememberLabel')}</Overline>
          <TandryText style={styles.takeaway}>{sentenceToRemember}</TandryText>
        </LearningCard>
      ) : null}
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    feedback: { gap: 16 },
    takeaway: { fontSize: 15, lineHeight: 23, color: colors.text },
  });
