import { useRef, useState } from 'react';
import {
  type GestureResponderEvent,
  type LayoutChangeEvent,
  type ScrollView,
  StyleSheet,
} from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { useAppTheme, useMobileStyles } from '@/src/design/appearance';
import { ConfirmDialog } from '@/src/design/dialogs';
import type { MobileColors } from '@/src/design/palettes';
import { TandryScrollView } from '@/src/design/TandryScrollView';
import { paperSpace } from '@/src/design/tokens';
import { useBackButton } from '@/src/design/useBackButton';
import { useTranslation } from '@/src/i18n/translator';
import { announce } from '@/src/platform/screenReader';
import { initialEstimate } from '../estimates';
import { type BlockAnswers, blockAnswered, quizBlocks } from '../lessonAnswers';
import type { BlockLesson } from '../lessonBlocks';
import { AnswerFeedback } from './AnswerFeedback';
import { BlockView } from './BlockView';
import { feedbackOn } from './feedback';
import { LessonActionBar } from './LessonActionBar';
import { LessonHeader } from './LessonHeader';

interface LessonPlayerProps {
  lesson: BlockLesson;
  initialAnswers: BlockAnswers;
  initialIndex?: number;
  /** What was learned is being saved. */
  busy: boolean;
  /** Shared with the screen that follows: a tap that ends the lesson must not also begin the next. */
  isSecondTap: (press?: GestureResponderEvent) => boolean;
  onAnswersChange: (answers: BlockAnswers) => void;
  /** What was answered so far, and the card that lay in front. */
  onExit: (answers: BlockAnswers, index: number) => void;
  onFinish: (answers: BlockAnswers) => void;
}

/** One lesson, card after card. An answer is judged at once and stays. */
export function LessonPlayer({
  lesson,
  initialAnswers,
  initialIndex = 0,
  busy,
  isSecondTap,
  onAnswersChange,
  onExit,
  onFinish,
}: LessonPlayerProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('learning');
  const { language } = useAppTheme();
  const { index, moveTo } = usePlace(lesson, initialIndex);
  const [answers, setAnswers] = useState(initialAnswers);
  /** Ahead of what is drawn: a second tap comes sooner than the next drawing. */
  const given = useRef(initialAnswers);
  const [guesses, setGuesses] = useState<BlockAnswers>({});
  const [leaving, setLeaving] = useState(false);
  const page = useRef<ScrollView>(null);
  const hasNews = useRef(false);

  useBackButton(() => {
    setLeaving(!leaving && !busy);
    return true;
  });

  const { blocks } = lesson;
  const block = blocks[index]!;
  const isLast = index === blocks.length - 1;
  const isAnswered = blockAnswered(block, answers);
  const guess = block.type === 'estimate' ? (guesses[block.id] ?? initialEstimate(block)) : 0;
  const toCheck = block.type === 'estimate' && !isAnswered;
  const feedback = isAnswered ? feedbackOn(block, answers[block.id]!, language) : null;

  const answer = (value: number) => {
    if (busy || blockAnswered(block, given.current)) return;
    given.current = { ...given.current, [block.id]: value };
    hasNews.current = true;
    setAnswers(given.current);
    onAnswersChange(given.current);
    announce(feedbackOn(block, value, language)?.spoken ?? '');
  };
  const goOn = (press?: GestureResponderEvent) => {
    if (isSecondTap(press)) return;
    if (toCheck) answer(guess);
    else if (isLast) onFinish(answers);
    else moveTo(index + 1);
  };
  /** On a small phone the answer's words may begin below the screen. */
  const showNews = ({ nativeEvent }: LayoutChangeEvent) => {
    if (!hasNews.current) return;
    hasNews.current = false;
    page.current?.scrollTo({ y: nativeEvent.layout.y - paperSpace.row, animated: true });
  };

  const progress = { current: index + 1, total: blocks.length };
  const questions = quizBlocks(lesson);
  const label =
    block.type === 'quiz'
      ? t('quizCardProgress', {
          ...progress,
          quiz: questions.indexOf(block) + 1,
          quizTotal: questions.length,
        })
      : t('blockProgress', progress);
  return (
    <SafeAreaView style={styles.screen}>
      <LessonHeader
        {...progress}
        label={label}
        closeLabel={t('exitLesson')}
        disabled={busy}
        onClose={() => setLeaving(true)}
      />
      {/* Each block gets a page of its own, which begins at the top. */}
      <TandryScrollView key={block.id} ref={page} contentContainerStyle={styles.page}>
        <BlockView
          block={block}
          lesson={lesson}
          answers={answers}
          estimateGuess={guess}
          disabled={busy}
          onAnswer={answer}
          onEstimateGuessChange={(value) => setGuesses((held) => ({ ...held, [block.id]: value }))}
        />
        {feedback ? <AnswerFeedback feedback={feedback} onLayout={showNews} /> : null}
      </TandryScrollView>
      <LessonActionBar
        primaryLabel={t(toCheck ? 'estimateCheck' : isLast ? 'finishLesson' : 'continue')}
        primaryDisabled={!toCheck && !isAnswered}
        busy={busy}
        onPrimary={goOn}
        secondaryLabel={index > 0 ? t('previousCard') : undefined}
        onSecondary={() => moveTo(index - 1)}
      />
      <ConfirmDialog
        visible={leaving}
        title={t('exitDialogTitle')}
        body={t('exitDialogBody')}
        cancelLabel={t('exitDialogStay')}
        confirmLabel={t('exitDialogLeave')}
        onCancel={() => setLeaving(false)}
        onConfirm={() => {
          setLeaving(false);
          onExit(given.current, index);
        }}
      />
    </SafeAreaView>
  );
}

/**
 * Where in the lesson the learner is. The two languages cut some texts into different numbers of cards: when the
 * language changes, the same block stays in front if it is there, and the place never lies beyond the last one.
 */
function usePlace({ blocks }: BlockLesson, initialIndex: number) {
  const placeAt = (index: number) => ({ index, id: blocks[index]?.id });
  const [place, setPlace] = useState(() => placeAt(initialIndex));
  const same = blocks.findIndex(({ id }) => id === place.id);
  const index = same >= 0 ? same : Math.min(Math.max(place.index, 0), blocks.length - 1);
  return { index, moveTo: (next: number) => setPlace(placeAt(next)) };
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    screen: { flex: 1, backgroundColor: colors.canvas },
    page: { gap: 16, paddingHorizontal: paperSpace.screen, paddingTop: 8 },
  });
