/*
 * Asks for a guess on a scale and shows it as money, with a slider for dragging and two buttons
 * for larger steps. The parent owns the guess: slider and buttons report a new value, which comes
 * back as a prop. Once an answer exists, the slider is locked and marks the correct amount, and
 * the hint and buttons disappear. Submitting the guess is left to the parent.
 */
import { StyleSheet, View } from 'react-native';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { formatMoney } from '@/src/i18n/format';
import { useTranslation } from '@/src/i18n/translator';
import { coarseEstimateStep, snapEstimate } from '../estimates';
import type { EstimateBlock as Estimate } from '../lessonBlocks';
import { EstimateSlider } from './EstimateSlider';
import { Hint, QuestionCard } from './QuestionCard';

interface EstimateBlockProps {
  block: Estimate;
  /**
   * The current position before submission. It is ignored as soon as answer is set.
   */
  guess: number;
  /** The guess that the user has submitted, or undefined. */
  answer: number | undefined;
  /**
   * Blocks changes while the question is still open; an answered question is locked regardless of
   * this value.
   */
  disabled: boolean;
  onGuessChange: (guess: number) => void;
}

/** Lets the user guess an amount before the lesson explains it. */
export function EstimateBlock({ block, guess, answer, disabled, onGuessChange }: EstimateBlockProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('learning');
  const { language } = useAppTheme();
  const { prompt, min, max, step, unit } = block;
  const isAnswered = answer !== undefined;
  // Uses ?? so that a submitted answer of 0 still takes precedence over the guess.
  const value = answer ?? guess;
  const formatAmount = (amount: number) => formatMoney(amount, language, unit);
  // Moves by the coarse step, then snaps with the block's own limits and step, as the slider does,
  // so both controls share one scale.
  const moveGuess = (direction: 1 | -1) =>
    onGuessChange(snapEstimate(value + direction * coarseEstimateStep(min, max, step), min, max, step));
  // The correct amount reaches the slider only after the user has answered; passing it earlier
  // would reveal the solution. The buttons stop at the ends of the range, where value equals min
  // or max.
  return (
    <QuestionCard label={t('estimateTitle')} question={prompt}>
      <TandryText accessibilityLiveRegion="polite" style={styles.guess}>
        {t('estimateGuess', { value: formatAmount(value) })}
      </TandryText>
      <EstimateSlider
        value={value}
        min={min}
        max={max}
        step={step}
        answer={isAnswered ? block.answer : undefined}
        disabled={disabled || isAnswered}
        format={formatAmount}
        label={prompt}
        onChange={onGuessChange}
      />
      {isAnswered ? null : (
        <>
          <Hint>{t('estimateHint')}</Hint>
          <View style={styles.buttons}>
            <FigmaButton
              variant="outline"
              label={t('decrease')}
              disabled={disabled || value <= min}
              onPress={() => moveGuess(-1)}
              style={styles.button}
            />
            <FigmaButton
              variant="outline"
              label={t('increase')}
              disabled={disabled || value >= max}
              onPress={() => moveGuess(1)}
              style={styles.button}
            />
          </View>
        </>
      )}
    </QuestionCard>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    guess: { ...figmaType.amountLarge, color: colors.link },
    buttons: { flexDirection: 'row', gap: 12 },
    button: { flex: 1 },
  });
