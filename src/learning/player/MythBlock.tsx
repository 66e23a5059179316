import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import type { MythBlock as Myth } from '../lessonBlocks';
import { mythAnswers } from './feedback';
import { Hint, QuestionCard } from './QuestionCard';

interface MythBlockProps {
  block: Myth;
  answer: number | undefined;
  disabled: boolean;
  onAnswer: (answer: number) => void;
}

/** Asks whether a common belief is a myth or a fact. */
export function MythBlock({ block, answer, disabled, onAnswer }: MythBlockProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('learning');
  const isAnswered = answer !== undefined;
  return (
    <QuestionCard label={t('mythTitle')} question={`"${block.statement}"`}>
      <View accessibilityRole="radiogroup" accessibilityLabel={t('mythTitle')} style={styles.choices}>
        {mythAnswers.map((choice, index) => {
          const isChosen = answer === index;
          return (
            <AccessiblePressable
              key={choice}
              accessibilityRole="radio"
              accessibilityState={{ checked: isChosen }}
              disabled={disabled || isAnswered}
              onPress={() => onAnswer(index)}
              style={[styles.choice, isChosen && styles.chosen, isAnswered && !isChosen && styles.notChosen]}
            >
              <TandryText style={[styles.label, isChosen && styles.chosenLabel]}>
                {t(`${choice}Choice`)}
              </TandryText>
            </AccessiblePressable>
          );
        })}
      </View>
      {isAnswered ? null : <Hint>{t('mythHint')}</Hint>}
    </QuestionCard>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    // With large text, the two choices may need separate lines.
    choices: { flexDirection: 'row', flexWrap: 'wrap', gap: 12 },
    choice: {
      flexGrow: 1,
      flexBasis: 116,
      alignItems: 'center',
      justifyContent: 'center',
      paddingVertical: 12,
      paddingHorizontal: 16,
      borderWidth: 1.5,
      borderColor: colors.primaryOutline,
      borderRadius: figmaRadii.button,
      backgroundColor: colors.paper,
    },
    chosen: { backgroundColor: colors.primary },
    notChosen: { opacity: 0.5 },
    label: { ...figmaType.bodyStrong, color: colors.link, textAlign: 'center' },
    chosenLabel: { color: colors.onPrimary },
  });
