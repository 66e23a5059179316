import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { SelectIndicator } from '@/src/design/SelectIndicator';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import type { QuizBlock as Quiz } from '../lessonBlocks';
import { Hint, QuestionCard } from './QuestionCard';

interface QuizBlockProps {
  block: Quiz;
  /** The number of this question in the lesson, counted from 1. */
  number: number;
  total: number;
  answer: number | undefined;
  disabled: boolean;
  onAnswer: (answer: number) => void;
}

export function QuizBlock({ block, number, total, answer, disabled, onAnswer }: QuizBlockProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('learning');
  const { prompt, choices, correctIndex } = block;
  const isAnswered = answer !== undefined;
  return (
    <QuestionCard label={t('quizLabel', { current: number, total })} question={prompt}>
      <View accessibilityRole="radiogroup" accessibilityLabel={prompt} style={styles.choices}>
        {choices.map(({ text }, index) => {
          const isChosen = answer === index;
          return (
            <AccessiblePressable
              key={text}
              accessibilityRole="radio"
              accessibilityLabel={text}
              accessibilityState={{ checked: isChosen }}
              disabled={disabled || isAnswered}
              onPress={() => onAnswer(index)}
              style={[
                styles.choice,
                isAnswered && (index === correctIndex ? styles.correct : isChosen && styles.wrong),
              ]}
            >
              <SelectIndicator checked={isChosen} />
              <TandryText style={styles.text}>{text}</TandryText>
            </AccessiblePressable>
          );
        })}
      </View>
      {isAnswered ? null : <Hint>{t('chooseAnswer')}</Hint>}
    </QuestionCard>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    choices: { gap: 10 },
    choice: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      minHeight: 56,
      paddingVertical: 10,
      paddingHorizontal: 14,
      borderWidth: 2,
      borderColor: colors.border,
      borderRadius: figmaRadii.receipt,
      backgroundColor: colors.paper,
    },
    correct: { borderColor: colors.success, backgroundColor: colors.successSurface },
    wrong: { borderColor: colors.expense, backgroundColor: colors.warningSurface },
    text: { flex: 1, fontSize: 15, lineHeight: 22, fontWeight: '600', color: colors.text },
  });
