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
import { resume, standingOf } from '../path/pathProgress';
import { LessonComplete } from '../player/LessonComplete';
import { LessonPlayer } from '../player/LessonPlayer';
import type { ReviewOffset } from '../progress/learningDays';
import { learningMilestones } from '../progress/learningMilestones';
import { weeklyPractice } from '../progress/learningStores';
import { behind } from './coveredViewProps';
import { LearningList } from './LearningList';
import { StorageNotice } from './StorageNotice';
import { useLearningRecords } from './useLearningRecords';

interface Place {
  answers: BlockAnswers;
  index: number;
}

/** A lesson and its reviews are left and taken up again each for itself. */
const playOf = ({ lessonId }: BlockLesson, offset: ReviewOffset | null) =>
  `${lessonId}:${offset ?? 'lesson'}`;

/** What lies in front. A lesson is kept by its id, so that it speaks the language of the moment. */
type Front =
  | { at: 'path' }
  | ({ at: 'lesson'; lessonId: string; offset: ReviewOffset | null } & Place)
  | { at: 'end'; lessonId: string; answers: BlockAnswers; xpEarned: number; review: boolean };

/** One owner's learning: the page with the path, a lesson on top of it, and the moment after the lesson. */
export function LearningSession({ owner }: { owner: string }) {
  const router = useRouter();
  const { language } = useAppTheme();
  const isSecondTap = useIsDoubleTap();
  const { busy: running, run } = useSingleAction<'finish' | 'retry'>();
  const busy = running !== null;
  const records = useLearningRecords(owner);
  const { progress, draft, ready, failed } = records;
  const { document: weeks } = useOwnerDocument(weeklyPractice, owner);
  const [front, setFront] = useState<Front>({ at: 'path' });
  /** Where somebody goes on while the room is open. After that, the draft is what is left. */
  const left = useRef(new Map<string, Place>()).current;

  const pack = lessonBlocksForLanguage(language);
  const lessons = useMemo(() => orderedLessons(pack), [pack]);
  const doneIds = useMemo(() => new Set(progress?.completed.map(({ lessonId }) => lessonId)), [progress]);
  const standing = useMemo(() => standingOf(lessons, doneIds, draft), [lessons, doneIds, draft]);
  const xp = progress ? learningMilestones(owner, progress.completed, weeks ?? []).xp : 0;
  const lesson =
    front.at === 'path' ? undefined : lessons.find(({ lessonId }) => lessonId === front.lessonId);

  const open = (chosen: BlockLesson, press?: GestureResponderEvent, offset: ReviewOffset | null = null) => {
    if (isSecondTap(press) || busy || !ready) return;
    const start =
      left.get(playOf(chosen, offset)) ?? (offset ? { answers: {}, index: 0 } : resume(chosen, draft));
    setFront({ at: 'lesson', lessonId: chosen.lessonId, offset, ...start });
  };
  const close = (press?: GestureResponderEvent) => {
    if (!isSecondTap(press) && !busy) setFront({ at: 'path' });
  };
  const leave = () => {
    if (router.canGoBack()) router.back();
    else router.replace(routes.profile);
  };
  const retry = () => void run('retry', records.reload);

  const finish = (finished: BlockLesson, offset: ReviewOffset | null, answers: BlockAnswers) =>
    run('finish', async () => {
      const xpEarned = await records.finish(finished, offset, answers);
      if (xpEarned === undefined) return;
      left.delete(playOf(finished, offset));
      setFront({ at: 'end', lessonId: finished.lessonId, answers, xpEarned, review: offset !== null });
    });

  useBackButton(() => {
    // A lesson asks for itself, and from the page the way back is the usual one, if there is one.
    if (front.at === 'lesson' || (front.at === 'path' && router.canGoBack())) return false;
    if (front.at === 'end') close();
    else if (!busy) router.replace(routes.profile);
    return true;
  });

  return (
    <View style={styles.room}>
      <View {...behind(front.at !== 'path')} style={styles.room}>
        <LearningList
          covered={front.at !== 'path'}
          owner={owner}
          records={records}
          stages={pack.stages}
          lessons={lessons}
          standing={standing}
          done={doneIds.size}
          xp={xp}
          busy={busy}
          onOpen={open}
          onRetry={retry}
          onBack={leave}
        />
      </View>
      {front.at === 'lesson' && lesson ? (
        <View style={styles.front}>
          <LessonPlayer
            key={playOf(lesson, front.offset)}
            lesson={lesson}
            initialAnswers={front.answers}
            initialIndex={front.index}
            busy={busy}
            isSecondTap={isSecondTap}
            onAnswersChange={(answers) => {
              if (!front.offset) records.keepAnswers(lesson, answers);
            }}
            onExit={(answers, index) => {
              left.set(playOf(lesson, front.offset), { answers, index });
              close();
            }}
            onFinish={(answers) => void finish(lesson, front.offset, answers)}
          />
          {failed ? <StorageNotice floating busy={busy} onRetry={retry} /> : null}
        </View>
      ) : null}
      {front.at === 'end' && lesson ? (
        <View style={styles.front}>
          <LessonComplete
            lesson={lesson}
            answers={front.answers}
            xpEarned={front.xpEarned}
            totalXp={xp}
            review={front.review}
            lessonsDone={doneIds.size}
            lessonsTotal={lessons.length}
            hasNext={!front.review && standing.next !== null}
            onNext={(press) => standing.next && open(standing.next, press)}
            onBack={close}
          />
        </View>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  room: { flex: 1 },
  front: StyleSheet.absoluteFill,
});
