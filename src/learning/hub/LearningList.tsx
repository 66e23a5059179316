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
import { resume, type Standing } from '../path/pathProgress';
import { TodayLessonCard } from '../path/TodayLessonCard';
import type { ReviewOffset } from '../progress/learningDays';
import { DueReviews } from './DueReviews';
import { LearningAchievements } from './LearningAchievements';
import { StorageNotice } from './StorageNotice';
import type { useLearningRecords } from './useLearningRecords';
import { WeeklyPractice } from './WeeklyPractice';

interface LearningListProps {
  /** A lesson lies on top. */
  covered: boolean;
  owner: string;
  records: ReturnType<typeof useLearningRecords>;
  stages: readonly BlockStage[];
  lessons: readonly BlockLesson[];
  standing: Standing;
  done: number;
  xp: number;
  busy: boolean;
  onOpen: (lesson: BlockLesson, press?: GestureResponderEvent, offset?: ReviewOffset) => void;
  onRetry: () => void;
  onBack: () => void;
}

/** The learning room's page. While a lesson lies on it, its answers need not redraw all this. */
export const LearningList = memo(Page, (_before, { covered }) => covered);

function Page({
  owner,
  records,
  stages,
  lessons,
  standing,
  done,
  xp,
  busy,
  onOpen,
  onRetry,
  onBack,
}: LearningListProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('learning');
  const { progress, draft, dueReviews, ready, failed } = records;
  const { today, states } = standing;
  const state = (today && states.get(today.lessonId)) ?? 'done';
  return (
    <SafeAreaView style={styles.screen}>
      <TopAppBar title={t('title')} backDisabled={busy} onBack={onBack} style={styles.bar} />
      <TandryScrollView contentContainerStyle={styles.page}>
        {failed ? <StorageNotice busy={busy} onRetry={onRetry} /> : null}
        {/* Whoever has learned must not read for a moment that nothing is done. */}
        {progress && ready ? (
          <>
            <TodayLessonCard
              lesson={today}
              state={state}
              draftCard={today && state === 'inProgress' ? resume(today, draft).index + 1 : undefined}
              draftTotal={today?.blocks.length}
              disabled={busy}
              onStart={(press) => today && onOpen(today, press)}
            />
            <LearningProgressCard done={done} total={lessons.length} xp={xp} />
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
            <TandryText style={styles.small}>{t('intro')}</TandryText>
          </>
        ) : (
          <TandryText accessibilityLiveRegion="polite" style={styles.small}>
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
    small: { ...figmaType.bodySmall, color: colors.muted },
  });
