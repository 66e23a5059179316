/*
 * Connects the learning records to three views: the lesson path, an open lesson and the result of
 * a finished lesson. Opening a lesson picks a starting position, the player reports answers and
 * exits, and finishing stores the result before the view changes. The path stays mounted below the
 * other two views, which are drawn on top of it. Finishing and reloading share one busy state,
 * which blocks navigation while either is running.
 */
import { useRouter } from 'expo-router';
import { useMemo, useRef, useState } from 'react';
import { type GestureResponderEvent, StyleSheet, View } from 'react-native';
import { useAppTheme } from '@/src/design/appearance';
import { routes } from '@/src/design/routes';
import { useBackButton } from '@/src/design/useBackButton';
import { useIsDoubleTap } from '@/src/design/useIsDoubleTap';
import { useSingleAction } from '@/src/design/useSingleAction';
import { useOwnerDocument } from '@/src/vault/useOwnerDocument';
import type { BlockAnswers } from '../lessonAnswers';
import type { BlockLesson } from '../lessonBlocks';
import { lessonBlocksForLanguage, orderedLessons } from '../lessonPacks';
import { getPathProgress, getSavedAnswersAndPosition } from '../path/pathProgress';
import { LessonComplete } from '../player/LessonComplete';
import { LessonPlayer } from '../player/LessonPlayer';
import type { ReviewDelayInDays } from '../progress/learningDays';
import { learningMilestones } from '../progress/learningMilestones';
import { weeklyPractice } from '../progress/learningStores';
import { getCoveredViewProps } from './coveredViewProps';
import { LearningList } from './LearningList';
import { StorageNotice } from './StorageNotice';
import { useLearningRecords } from './useLearningRecords';

/**
 * Kept for each lesson in a map that survives renders but doesn't cause any. A review has its own
 * key, so leaving a review halfway doesn't change the position in the normal lesson.
 */
interface LessonPosition {
  answers: BlockAnswers;
  blockIndex: number;
}

/** Returns the key under which the user's position in a lesson is saved. */
const getPositionKey = ({ lessonId }: BlockLesson, reviewDelay: ReviewDelayInDays | null) =>
  `${lessonId}:${reviewDelay ?? 'lesson'}`;

/** What the screen shows: all lessons, one lesson, or the result of a lesson. */
type CurrentView =
  | { kind: 'path' }
  | ({ kind: 'lesson'; lessonId: string; reviewDelay: ReviewDelayInDays | null } & LessonPosition)
  | { kind: 'complete'; lessonId: string; answers: BlockAnswers; xpEarned: number; review: boolean };

/** The learning screen. */
export function LearningSession({ owner }: { owner: string }) {
  const router = useRouter();
  const { language } = useAppTheme();
  const isSecondTap = useIsDoubleTap();
  const { busy: runningAction, run } = useSingleAction<'finish' | 'retry'>();
  // Covers both actions, so a reload can't be started from the buttons while a lesson is being
  // saved, or the other way round.
  const busy = runningAction !== null;
  const learningRecords = useLearningRecords(owner);
  const { progress, draft, ready, failed } = learningRecords;
  const { document: practiceWeeks } = useOwnerDocument(weeklyPractice, owner);
  const [currentView, setCurrentView] = useState<CurrentView>({ kind: 'path' });
  /** Where the user left each lesson. This is forgotten when the screen is closed. */
  const savedPositionsByKey = useRef(new Map<string, LessonPosition>()).current;

  const lessonPack = lessonBlocksForLanguage(language);
  const lessons = useMemo(() => orderedLessons(lessonPack), [lessonPack]);
  // Holds each lesson ID once, so its size is the number of different completed lessons even if a
  // lesson was recorded twice. It is empty until the progress is loaded.
  const completedIds = useMemo(
    () => new Set(progress?.completed.map(({ lessonId }) => lessonId)),
    [progress],
  );
  const pathProgress = useMemo(
    () => getPathProgress(lessons, completedIds, draft),
    [lessons, completedIds, draft],
  );
  // Is 0 until the progress is loaded. The practice weeks may arrive later and are treated as
  // empty until then.
  const xp = progress ? learningMilestones(owner, progress.completed, practiceWeeks ?? []).xp : 0;
  // The view stores just the ID, and the lesson is looked up on each render. After a language
  // change, an open lesson is therefore taken from the pack of the new language.
  const lesson =
    currentView.kind === 'path'
      ? undefined
      : lessons.find(({ lessonId }) => lessonId === currentView.lessonId);

  const openLesson = (
    chosen: BlockLesson,
    press?: GestureResponderEvent,
    reviewDelay: ReviewDelayInDays | null = null,
  ) => {
    // The double tap check comes first, so it also sees taps made while the screen is busy. Before
    // the records are ready, the draft is unknown and the lesson could open at the wrong position.
    if (isSecondTap(press) || busy || !ready) return;
    // A position from this visit wins over the stored draft, because it also remembers the exact
    // block. A review without such a position starts empty: its answers are never stored as a
    // draft, and the draft belongs to the normal lesson.
    const lessonPosition =
      savedPositionsByKey.get(getPositionKey(chosen, reviewDelay)) ??
      (reviewDelay ? { answers: {}, blockIndex: 0 } : getSavedAnswersAndPosition(chosen, draft));
    setCurrentView({ kind: 'lesson', lessonId: chosen.lessonId, reviewDelay, ...lessonPosition });
  };
  // The press is optional because the back button and the exit from a lesson call this without
  // one. While busy, the view stays as it is, so a running save can't switch a path to the result
  // view.
  const showLessonPath = (press?: GestureResponderEvent) => {
    if (!isSecondTap(press) && !busy) setCurrentView({ kind: 'path' });
  };
  // The screen may have been opened without any history, for example directly by its route. The
  // profile then replaces it, so going back doesn't return here.
  const leaveScreen = () => {
    if (router.canGoBack()) router.back();
    else router.replace(routes.profile);
  };
  const reloadRecords = () => void run('retry', learningRecords.reload);

  const finishLesson = (
    finishedLesson: BlockLesson,
    reviewDelay: ReviewDelayInDays | null,
    answers: BlockAnswers,
  ) =>
    run('finish', async () => {
      const xpEarned = await learningRecords.finishLesson(finishedLesson, reviewDelay, answers);
      // Undefined means that the lesson wasn't saved. The lesson stays open with its answers, so
      // the user can retry and finish again. An award of 0 XP is not undefined and still leads to
      // the result.
      if (xpEarned === undefined) return;
      // Removes the position from an earlier exit. Otherwise, opening the finished lesson again
      // would jump back to that old block.
      savedPositionsByKey.delete(getPositionKey(finishedLesson, reviewDelay));
      setCurrentView({
        kind: 'complete',
        lessonId: finishedLesson.lessonId,
        answers,
        xpEarned,
        review: reviewDelay !== null,
      });
    });

  useBackButton(() => {
    // In these cases, the lesson player or the system handles the back button.
    if (currentView.kind === 'lesson' || (currentView.kind === 'path' && router.canGoBack())) return false;
    // Without history, the path is left for the profile, but not while an action is running.
    if (currentView.kind === 'complete') showLessonPath();
    else if (!busy) router.replace(routes.profile);
    // The press counts as handled even when busy blocked the action, so it doesn't fall through
    // and close the screen during a save.
    return true;
  });

  // The path is covered and not removed, so it doesn't have to be built again when a lesson
  // closes. The player's key contains the lesson and the review delay, so a different lesson or
  // review starts with a fresh player and its own initial position.
  return (
    <View style={styles.screen}>
      <View {...getCoveredViewProps(currentView.kind !== 'path')} style={styles.screen}>
        <LearningList
          isCoveredByLesson={currentView.kind !== 'path'}
          owner={owner}
          learningRecords={learningRecords}
          stages={lessonPack.stages}
          lessons={lessons}
          pathProgress={pathProgress}
          completedLessonCount={completedIds.size}
          xp={xp}
          busy={busy}
          onOpen={openLesson}
          onRetry={reloadRecords}
          onBack={leaveScreen}
        />
      </View>
      {currentView.kind === 'lesson' && lesson ? (
        <View style={styles.overlay}>
          <LessonPlayer
            key={getPositionKey(lesson, currentView.reviewDelay)}
            lesson={lesson}
            initialAnswers={currentView.answers}
            initialIndex={currentView.blockIndex}
            busy={busy}
            isSecondTap={isSecondTap}
            onAnswersChange={(answers) => {
              // Answers of a review stay in memory. Saving them would overwrite the draft of a
              // normal lesson that is still in progress.
              if (!currentView.reviewDelay) learningRecords.saveAnswers(lesson, answers);
            }}
            onExit={(answers, blockIndex) => {
              // The position is stored before the view changes and even if a running action keeps
              // the lesson open, so no exit loses it.
              savedPositionsByKey.set(getPositionKey(lesson, currentView.reviewDelay), {
                answers,
                blockIndex,
              });
              showLessonPath();
            }}
            onFinish={(answers) => void finishLesson(lesson, currentView.reviewDelay, answers)}
          />
          {failed ? <StorageNotice floating busy={busy} onRetry={reloadRecords} /> : null}
        </View>
      ) : null}
      {currentView.kind === 'complete' && lesson ? (
        <View style={styles.overlay}>
          <LessonComplete
            lesson={lesson}
            answers={currentView.answers}
            xpEarned={currentView.xpEarned}
            totalXp={xp}
            review={currentView.review}
            lessonsDone={completedIds.size}
            lessonsTotal={lessons.length}
            hasNext={!currentView.review && pathProgress.nextLesson !== null}
            onNext={(press) => pathProgress.nextLesson && openLesson(pathProgress.nextLesson, press)}
            onBack={showLessonPath}
          />
        </View>
      ) : null}
    </View>
  );
}

/**
 * The overlay fills the screen on top of the path without taking part in its layout, so the path
 * doesn't move when a lesson opens.
 */
const styles = StyleSheet.create({
  screen: { flex: 1 },
  overlay: StyleSheet.absoluteFill,
});
