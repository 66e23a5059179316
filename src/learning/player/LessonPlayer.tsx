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
import { getFeedback } from './feedback';
import { LessonActionBar } from './LessonActionBar';
import { LessonHeader } from './LessonHeader';

interface LessonPlayerProps {
  lesson: BlockLesson;
  initialAnswers: BlockAnswers;
  initialIndex?: number;
  /** True while the app saves the result or loads the progress again. */
  busy: boolean;
  /** Whether a tap is the second one of a double tap. It must not skip a card. */
  isSecondTap: (press?: GestureResponderEvent) => boolean;
  onAnswersChange: (answers: BlockAnswers) => void;
  /** Called with the answers so far and the index of the current block. */
  onExit: (answers: BlockAnswers, index: number) => void;
  onFinish: (answers: BlockAnswers) => void;
}

/** Shows a lesson block by block, and checks the user's answers. */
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
  const { index, moveTo } = useBlockIndex(lesson, initialIndex);
  const [answers, setAnswers] = useState(initialAnswers);
  /** A ref is updated immediately, so a quick second tap can't change the first answer. */
  const latestAnswers = useRef(initialAnswers);
  const [guesses, setGuesses] = useState<BlockAnswers>({});
  const [isExitDialogVisible, setExitDialogVisible] = useState(false);
  const scrollView = useRef<ScrollView>(null);
  const shouldScrollToFeedback = useRef(false);

  useBackButton(() => {
    setExitDialogVisible(!isExitDialogVisible && !busy);
    return true;
  });

  const { blocks } = lesson;
  const block = blocks[index]!;
  const isLastBlock = index === blocks.length - 1;
  const isAnswered = blockAnswered(block, answers);
  const guess = block.type === 'estimate' ? (guesses[block.id] ?? initialEstimate(block)) : 0;
  const mustSubmitGuess = block.type === 'estimate' && !isAnswered;
  const feedback = isAnswered ? getFeedback(block, answers[block.id]!, language) : null;

  const submitAnswer = (value: number) => {
    if (busy || blockAnswered(block, latestAnswers.current)) return;
    latestAnswers.current = { ...latestAnswers.current, [block.id]: value };
    shouldScrollToFeedback.current = true;
    setAnswers(latestAnswers.current);
    onAnswersChange(latestAnswers.current);
    announce(getFeedback(block, value, language)?.screenReaderText ?? '');
  };
  const continueLesson = (press?: GestureResponderEvent) => {
    if (isSecondTap(press)) return;
    if (mustSubmitGuess) submitAnswer(guess);
    else if (isLastBlock) onFinish(answers);
    else moveTo(index + 1);
  };
  /** Scrolls to the feedback, which may be hidden on small phones. */
  const scrollToFeedback = ({ nativeEvent }: LayoutChangeEvent) => {
    if (!shouldScrollToFeedback.current) return;
    shouldScrollToFeedback.current = false;
    scrollView.current?.scrollTo({ y: nativeEvent.layout.y - paperSpace.row, animated: true });
  };

  const progress = { current: index + 1, total: blocks.length };
  const questions = quizBlocks(lesson);
  const progressLabel =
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
        label={progressLabel}
        closeLabel={t('exitLesson')}
        disabled={busy}
        onClose={() => setExitDialogVisible(true)}
      />
      {/* The key makes each block start at the top of the page. */}
      <TandryScrollView key={block.id} ref={scrollView} contentContainerStyle={styles.page}>
        <BlockView
          block={block}
          lesson={lesson}
          answers={answers}
          estimateGuess={guess}
          disabled={busy}
          onAnswer={submitAnswer}
          onEstimateGuessChange={(value) => setGuesses((previous) => ({ ...previous, [block.id]: value }))}
        />
        {feedback ? <AnswerFeedback feedback={feedback} onLayout={scrollToFeedback} /> : null}
      </TandryScrollView>
      <LessonActionBar
        primaryLabel={t(mustSubmitGuess ? 'estimateCheck' : isLastBlock ? 'finishLesson' : 'continue')}
        primaryDisabled={!mustSubmitGuess && !isAnswered}
        busy={busy}
        onPrimary={continueLesson}
        secondaryLabel={index > 0 ? t('previousCard') : undefined}
        onSecondary={() => moveTo(index - 1)}
      />
      <ConfirmDialog
        visible={isExitDialogVisible}
        title={t('exitDialogTitle')}
        body={t('exitDialogBody')}
        cancelLabel={t('exitDialogStay')}
        confirmLabel={t('exitDialogLeave')}
        onCancel={() => setExitDialogVisible(false)}
        onConfirm={() => {
          setExitDialogVisible(false);
          onExit(latestAnswers.current, index);
        }}
      />
    </SafeAreaView>
  );
}

/** Remembers which block of the lesson is visible. */
function useBlockIndex({ blocks }: BlockLesson, initialIndex: number) {
  const getBlockPosition = (index: number) => ({ index, id: blocks[index]?.id });
  const [position, setPosition] = useState(() => getBlockPosition(initialIndex));
  const indexOfSameBlock = blocks.findIndex(({ id }) => id === position.id);
  const index =
    indexOfSameBlock >= 0 ? indexOfSameBlock : Math.min(Math.max(position.index, 0), blocks.length - 1);
  return { index, moveTo: (newIndex: number) => setPosition(getBlockPosition(newIndex)) };
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    screen: { flex: 1, backgroundColor: colors.canvas },
    page: { gap: 16, paddingHorizontal: paperSpace.screen, paddingTop: 8 },
  });
