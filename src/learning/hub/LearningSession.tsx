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
import { getPathProgress, getResumePosition } from '../path/pathProgress';
import { LessonComplete } from '../player/LessonComplete';
import { LessonPlayer } from '../player/LessonPlayer';
import type { ReviewOffset } from '../progress/learningDays';
import { learningMilestones } from '../progress/learningMilestones';
import { weeklyPractice } from '../progress/learningStores';
import { coveredViewProps } from './coveredViewProps';
import { LearningList } from './LearningList';
import { StorageNotice } from './StorageNotice';
import { useLearningRecords } from './useLearningRecords';

interface SavedPosition {
  answers: BlockAnswers;
  index: number;
}

/** The positions in a lesson and in its reviews are saved separately. */
const positionKey = ({ lessonId }: BlockLesson, reviewOffset: ReviewOffset | null) =>
  `${lessonId}:${reviewOffset ?? 'lesson'}`;

/** What the screen shows. It refers to the lesson by id, so that the texts change with the language. */
type CurrentView =
  | { kind: 'path' }
  | ({ kind: 'lesson'; lessonId: string; reviewOffset: ReviewOffset | null } & SavedPosition)
  | { kind: 'complete'; lessonId: string; answers: BlockAnswers; xpEarned: number; review: boolean };

/** The learning screen of one owner: the path, an open lesson, or the result of a lesson. */
export function LearningSession({ owner }: { owner: string }) {
  const router = useRouter();
  const { language } = useAppTheme();
  const isSecondTap = useIsDoubleTap();
  const { busy: runningAction, run } = useSingleAction<'finish' | 'retry'>();
  const busy = runningAction !== null;
  const records = useLearningRecords(owner);
  const { progress, draft, ready, failed } = records;
  const { document: weeks } = useOwnerDocument(weeklyPractice, owner);
  const [currentView, setCurrentView] = useState<CurrentView>({ kind: 'path' });
  /** Where the user left each lesson, while this screen is open. After that, lessons continue from the saved draft. */
  const savedPositions = useRef(new Map<string, SavedPosition>()).current;

  const pack = lessonBlocksForLanguage(language);
  const lessons = useMemo(() => orderedLessons(pack), [pack]);
  const completedIds = useMemo(
    () => new Set(progress?.completed.map(({ lessonId }) => lessonId)),
    [progress],
  );
  const pathProgress = useMemo(
    () => getPathProgress(lessons, completedIds, draft),
    [lessons, completedIds, draft],
  );
  const xp = progress ? learningMilestones(owner, progress.completed, weeks ?? []).xp : 0;
  const lesson =
    currentView.kind === 'path'
      ? undefined
      : lessons.find(({ lessonId }) => lessonId === currentView.lessonId);

  const openLesson = (
    chosen: BlockLesson,
    press?: GestureResponderEvent,
    reviewOffset: ReviewOffset | null = null,
  ) => {
    if (isSecondTap(press) || busy || !ready) return;
    const position =
      savedPositions.get(positionKey(chosen, reviewOffset)) ??
      (reviewOffset ? { answers: {}, index: 0 } : getResumePosition(chosen, draft));
    setCurrentView({ kind: 'lesson', lessonId: chosen.lessonId, reviewOffset, ...position });
  };
  const showPath = (press?: GestureResponderEvent) => {
    if (!isSecondTap(press) && !busy) setCurrentView({ kind: 'path' });
  };
  const leaveScreen = () => {
    if (router.canGoBack()) router.back();
    else router.replace(routes.profile);
  };
  const retry = () => void run('retry', records.reload);

  const finishLesson = (
    finishedLesson: BlockLesson,
    reviewOffset: ReviewOffset | null,
    answers: BlockAnswers,
  ) =>
    run('finish', async () => {
      const xpEarned = await records.finishLesson(finishedLesson, reviewOffset, answers);
      if (xpEarned === undefined) return;
      savedPositions.delete(positionKey(finishedLesson, reviewOffset));
      setCurrentView({
        kind: 'complete',
        lessonId: finishedLesson.lessonId,
        answers,
        xpEarned,
        review: reviewOffset !== null,
      });
    });

  useBackButton(() => {
    // The lesson player handles the back button itself. On the path, the default action applies if there is a previous
    // screen.
    if (currentView.kind === 'lesson' || (currentView.kind === 'path' && router.canGoBack())) return false;
    if (currentView.kind === 'complete') showPath();
    else if (!busy) router.replace(routes.profile);
    return true;
  });

  return (
    <View style={styles.screen}>
      <View {...coveredViewProps(currentView.kind !== 'path')} style={styles.screen}>
        <LearningList
          isCovered={currentView.kind !== 'path'}
          owner={owner}
          records={records}
          stages={pack.stages}
          lessons={lessons}
          pathProgress={pathProgress}
          completedCount={completedIds.size}
          xp={xp}
          busy={busy}
          onOpen={openLesson}
          onRetry={retry}
          onBack={leaveScreen}
        />
      </View>
      {currentView.kind === 'lesson' && lesson ? (
        <View style={styles.overlay}>
          <LessonPlayer
            key={positionKey(lesson, currentView.reviewOffset)}
            lesson={lesson}
            initialAnswers={currentView.answers}
            initialIndex={currentView.index}
            busy={busy}
            isSecondTap={isSecondTap}
            onAnswersChange={(answers) => {
              if (!currentView.reviewOffset) records.saveAnswers(lesson, answers);
            }}
            onExit={(answers, index) => {
              savedPositions.set(positionKey(lesson, currentView.reviewOffset), { answers, index });
              showPath();
            }}
            onFinish={(answers) => void finishLesson(lesson, currentView.reviewOffset, answers)}
          />
          {failed ? <StorageNotice floating busy={busy} onRetry={retry} /> : null}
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
            onBack={showPath}
          />
        </View>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
  overlay: StyleSheet.absoluteFill,
});
