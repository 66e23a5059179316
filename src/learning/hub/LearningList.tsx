/*
 * Lays out the learning page from records and path progress that the parent has already computed,
 * and sends every user action back through callbacks. The lesson cards wait until the progress is
 * loaded, while the weekly practice and the AI card also appear after a storage failure. The page
 * stays mounted under an open lesson, and its memo check skips the updates from the parent during
 * that time. When the lesson closes, the next render receives the current props.
 */
import { memo } from 'react';
import { type GestureResponderEvent, StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryScrollView } from '@/src/design/TandryScrollView';
import { TandryText } from '@/src/design/TandryText';
import { TopAppBar } from '@/src/design/TopAppBar';
import { figmaType, paperSpace } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { LearningAiCard } from '../ai/LearningAiCard';
import type { BlockLesson, BlockStage } from '../lessonBlocks';
import { LearningProgressCard } from '../path/LearningProgressCard';
import { LessonPath } from '../path/LessonPath';
import { getSavedAnswersAndPosition, type PathProgress } from '../path/pathProgress';
import { TodayLessonCard } from '../path/TodayLessonCard';
import type { ReviewDelayInDays } from '../progress/learningDays';
import { DueReviews } from './DueReviews';
import { LearningAchievements } from './LearningAchievements';
import { StorageNotice } from './StorageNotice';
import type { useLearningRecords } from './useLearningRecords';
import { WeeklyPractice } from './WeeklyPractice';

/**
 * All props come from the same parent render. The memo check below looks at just the first one, so
 * a change to any other prop has no effect on the page until it is uncovered.
 */
interface LearningListProps {
  /** True while an open lesson covers the list. */
  isCoveredByLesson: boolean;
  owner: string;
  /**
   * Holds the stored progress and draft, the due reviews and the loading state. The parent loads
   * them, so the list and the open lesson use the same records.
   */
  learningRecords: ReturnType<typeof useLearningRecords>;
  stages: readonly BlockStage[];
  lessons: readonly BlockLesson[];
  pathProgress: PathProgress;
  completedLessonCount: number;
  xp: number;
  /**
   * True while a lesson is being finished or the records are reloaded. It disables the buttons
   * that would open a lesson, retry or leave the page.
   */
  busy: boolean;
  /**
   * Without a review delay, the lesson opens as a normal lesson. Only the list of due reviews
   * passes one.
   */
  onOpen: (lesson: BlockLesson, press?: GestureResponderEvent, reviewDelay?: ReviewDelayInDays) => void;
  onRetry: () => void;
  onBack: () => void;
}

/** The main page of the learning screen. It doesn't render while an open lesson covers it. */
export const LearningList = memo(LearningPage, (_previous, { isCoveredByLesson }) => isCoveredByLesson);

/**
 * This is a function declaration because the memo call above uses it before this line. The memo
 * check stops renders caused by the parent, but a change in the theme or language hooks can still
 * render the page while it is covered.
 */
function LearningPage({
  owner,
  learningRecords,
  stages,
  lessons,
  pathProgress,
  completedLessonCount,
  xp,
  busy,
  onOpen,
  onRetry,
  onBack,
}: LearningListProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('learning');
  const { progress, draft, dueReviews, ready, failed } = learningRecords;
  const { todayLesson, states } = pathProgress;
  // Falls back to 'done' when there is no lesson for today or when its state is unknown.
  const todayLessonState = (todayLesson && states.get(todayLesson.lessonId)) ?? 'done';
  // There are three cases: while loading, just the loading text is shown; after a failure without
  // loaded records, the notice and the general cards; once ready, everything. The draft position
  // is counted from 0 but shown from 1, so block index 2 appears as card 3.
  return (
    <SafeAreaView style={styles.screen}>
      <TopAppBar title={t('title')} backDisabled={busy} onBack={onBack} style={styles.bar} />
      <TandryScrollView contentContainerStyle={styles.page}>
        {failed ? <StorageNotice busy={busy} onRetry={onRetry} /> : null}
        {/* Without this check, the user would briefly see "0 lessons" while the progress is loading. */}
        {progress && ready ? (
          <>
            <TodayLessonCard
              lesson={todayLesson}
              state={todayLessonState}
              draftCard={
                todayLesson && todayLessonState === 'inProgress'
                  ? getSavedAnswersAndPosition(todayLesson, draft).blockIndex + 1
                  : undefined
              }
              draftTotal={todayLesson?.blocks.length}
              disabled={busy}
              onStart={(press) => todayLesson && onOpen(todayLesson, press)}
            />
            <LearningProgressCard done={completedLessonCount} total={lessons.length} xp={xp} />
            <DueReviews reviews={dueReviews} lessons={lessons} disabled={busy} onOpen={onOpen} />
            <View style={styles.path}>
              <LessonPath stages={stages} lessons={lessons} states={states} disabled={busy} onOpen={onOpen} />
            </View>
            <LearningAchievements owner={owner} progress={progress} />
          </>
        ) : null}
        {ready || failed ? (
          <>
            <WeeklyPractice owner={owner} />
            <LearningAiCard />
            <TandryText style={styles.smallText}>{t('intro')}</TandryText>
          </>
        ) : (
          <TandryText accessibilityLiveRegion="polite" style={styles.smallText}>
            {t('loading')}
          </TandryText>
        )}
      </TandryScrollView>
    </SafeAreaView>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    screen: { flex: 1, backgroundColor: colors.canvas },
    bar: {
      width: '100%',
      maxWidth: 720,
      alignSelf: 'center',
      marginBottom: 0,
      paddingHorizontal: paperSpace.screen,
    },
    page: { gap: 16, paddingHorizontal: paperSpace.screen, paddingTop: 8 },
    path: { paddingVertical: 12 },
    smallText: { ...figmaType.bodySmall, color: colors.muted },
  });
