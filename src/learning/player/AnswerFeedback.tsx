import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { Notice } from '@/src/design/Notice';
import { Overline } from '@/src/design/Overline';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { useTranslation } from '@/src/i18n/translator';
import { PaperCard } from '../LearningCard';
import type { Feedback } from './feedback';

interface AnswerFeedbackProps {
  feedback: Feedback;
  onLayout: (event: LayoutChangeEvent) => void;
}

/** What an answer is told, right below it. */
export function AnswerFeedback({ feedback, onLayout }: AnswerFeedbackProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('learning');
  const { tone, title, body, remember } = feedback;
  return (
    <View onLayout={onLayout} style={styles.feedback}>
      <Notice large tone={tone} title={title} body={body} liveRegion="polite" />
      {remember ? (
        <PaperCard>
          <Overline>{t('rememberLabel')}</Overline>
          <TandryText style={styles.remember}>{remember}</TandryText>
        </PaperCard>
      ) : null}
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    feedback: { gap: 16 },
    remember: { fontSize: 15, lineHeight: 23, color: colors.text },
  });
