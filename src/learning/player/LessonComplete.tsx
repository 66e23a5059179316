/*
 * Shows the result of a finished lesson: a growing flower, earned XP, quiz score, overall
 * progress, an optional action and the lesson's sources. The parent supplies the XP and lesson
 * counts, while the quiz score is computed here from the answers. The heading and the XP text are
 * also announced to screen readers. The buttons depend on whether another lesson follows.
 */
import { useEffect, useState } from 'react';
import { Animated, type GestureResponderEvent, Platform, StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { useMobileStyles } from '@/src/design/appearance';
import { Chip } from '@/src/design/Chip';
import { Notice } from '@/src/design/Notice';
import { Overline } from '@/src/design/Overline';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import { TandryScrollView } from '@/src/design/TandryScrollView';
import { TandryText } from '@/src/design/TandryText';
import { figmaType, paperSpace } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { announce } from '@/src/platform/screenReader';
import { LearningCard } from '../LearningCard';
import { type BlockAnswers, scoreLessonQuiz } from '../lessonAnswers';
import type { BlockLesson } from '../lessonBlocks';
import { LessonActionBar } from './LessonActionBar';

interface LessonCompleteProps {
  lesson: BlockLesson;
  /**
   * Used for the quiz score alone; the XP is passed in separately and does not depend on it here.
   */
  answers: BlockAnswers;
  /** The XP for this lesson. 0 for a review, or if the lesson was completed before. */
  xpEarned: number;
  /**
   * If omitted, it is estimated as 20 XP per completed lesson, so 4 lessons give 80. Pass the real
   * total when it can differ from that.
   */
  totalXp?: number;
  /**
   * Changes the title and suppresses the remark that XP was already earned.
   */
  review: boolean;
  lessonsDone: number;
  lessonsTotal: number;
  /**
   * If false, the button back to the path becomes the main button and onNext is not used.
   */
  hasNext: boolean;
  onNext: (press?: GestureResponderEvent) => void;
  onBack: (press?: GestureResponderEvent) => void;
}

/** The screen that appears after a completed lesson or review. */
export function LessonComplete({
  lesson,
  answers,
  xpEarned,
  lessonsDone,
  lessonsTotal,
  totalXp = lessonsDone * 20,
  review,
  hasNext,
  onNext,
  onBack,
}: LessonCompleteProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('learning');
  // A total of 0 means that there is nothing to score, and the score line is left out instead of
  // showing 0 of 0.
  const { correct, total } = scoreLessonQuiz(lesson, answers);
  const title = t(review ? 'completeReview' : 'completeTitle');
  // The empty string doubles as a flag: it hides the chip and leaves only the title to be
  // announced.
  const earnedXpText = xpEarned > 0 ? t('xpEarned', { count: xpEarned }) : '';
  // Depends on the texts, so a render with the same title and XP does not repeat the announcement.
  // A changed text, such as after a language switch, is announced again.
  useEffect(() => announce(`${title} ${earnedXpText}`), [title, earnedXpText]);

  // For 0 XP there are two cases: a first-time view explains that the XP was already earned, while
  // a review shows neither the chip nor that remark. The sources use their own text as React key,
  // so they must be distinct within a lesson.
  return (
    <SafeAreaView style={styles.screen}>
      <TandryScrollView contentContainerStyle={styles.page}>
        <View style={styles.summary}>
          <GrowingFlower />
          <TandryText accessibilityRole="header" style={styles.title}>
            {title}
          </TandryText>
          {earnedXpText ? <Chip tone="success" label={earnedXpText} style={styles.earned} /> : null}
          {total > 0 ? (
            <TandryText style={styles.score}>{t('quizScore', { correct, total })}</TandryText>
          ) : null}
          {xpEarned === 0 && !review ? <TandryText style={styles.noXp}>{t('xpAlready')}</TandryText> : null}
        </View>
        <View style={styles.stats}>
          <StatCard
            value={`${lessonsDone}/${lessonsTotal}`}
            caption={t('statLessons')}
            a11y={t('lessonsDone', { done: lessonsDone, total: lessonsTotal })}
          />
          <StatCard
            value={String(totalXp)}
            caption={t('statXp')}
            a11y={t('learningXp', { count: totalXp })}
          />
        </View>
        <Notice title={t('xpNoticeTitle')} body={t('xpNoticeCompleteBody')} />
        <LearningCard>
          <Overline muted={false}>{t('tryAction')}</Overline>
          <TandryText style={styles.action}>{lesson.optionalAction}</TandryText>
          <TandryText style={styles.smallText}>{t('optionalPractice')}</TandryText>
        </LearningCard>
        {lesson.sources.length > 0 ? (
          <View style={styles.sources}>
            <TandryText accessibilityRole="header" style={styles.sourcesTitle}>
              {t('sourcesTitle')}
            </TandryText>
            {lesson.sources.map((source) => (
              <TandryText key={source} selectable numberOfLines={1} style={styles.smallText}>
                {source}
              </TandryText>
            ))}
          </View>
        ) : null}
      </TandryScrollView>
      {hasNext ? (
        <LessonActionBar
          primaryLabel={t('nextLesson')}
          onPrimary={onNext}
          secondaryLabel={t('backToPath')}
          onSecondary={onBack}
        />
      ) : (
        <LessonActionBar primaryLabel={t('backToPath')} onPrimary={onBack} />
      )}
    </SafeAreaView>
  );
}

/** Shows a flower that grows when the screen appears. */
function GrowingFlower() {
  const { styles } = useMobileStyles(makeStyles);
  // The initializer function creates the animated value once. Creating it directly in the render
  // would replace it each time and put the flower back to 60% of its size.
  const [scale] = useState(() => new Animated.Value(0.6));
  // Springs from 0.6 to full size, with some overshoot from the bounciness. It runs once per mount
  // because scale keeps its identity. The native driver is switched off on the web, which has no
  // native animation module.
  useEffect(() => {
    Animated.spring(scale, { toValue: 1, bounciness: 12, useNativeDriver: Platform.OS !== 'web' }).start();
  }, [scale]);
  return (
    <Animated.View style={{ transform: [{ scale }] }}>
      <PaperArt id="moneyBloomScene" style={styles.art} />
    </Animated.View>
  );
}

interface StatCardProps {
  value: string;
  caption: string;
  /** The text that screen readers read: the value with its caption. */
  a11y: string;
}

/**
 * Shows one figure with its caption. A long value stays on one line and may shrink to 75% of its
 * font size, so large totals still fit in half the row.
 */
function StatCard({ value, caption, a11y }: StatCardProps) {
  const { styles } = useMobileStyles(makeStyles);
  // The outer view is a single accessible element, so screen readers read the a11y text instead of
  // the value and caption separately. "4/10" would be hard to understand when read aloud.
  return (
    <View accessible accessibilityLabel={a11y} style={styles.stat}>
      <LearningCard style={styles.statCard}>
        <TandryText numberOfLines={1} adjustsFontSizeToFit minimumFontScale={0.75} style={styles.value}>
          {value}
        </TandryText>
        <TandryText style={styles.caption}>{caption}</TandryText>
      </LearningCard>
    </View>
  );
}

/**
 * Both stat and statCard need flex: 1: the first gives the two cards equal widths, the second
 * stretches each card to the height of the row.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    screen: { flex: 1, backgroundColor: colors.canvas },
    page: { gap: 16, paddingHorizontal: paperSpace.screen, paddingTop: 24 },
    summary: { alignItems: 'center', gap: 8 },
    art: { width: 140, height: 140 },
    title: { ...figmaType.display, color: colors.text, textAlign: 'center' },
    earned: { alignSelf: 'center' },
    score: { ...figmaType.bodyStrong, color: colors.text, textAlign: 'center' },
    noXp: { ...figmaType.bodySmall, color: colors.muted, textAlign: 'center' },
    stats: { flexDirection: 'row', gap: 12 },
    stat: { flex: 1 },
    statCard: { flex: 1, alignItems: 'center', gap: 2 },
    value: { ...figmaType.amountLarge, color: colors.link },
    caption: { ...figmaType.bodySmall, color: colors.muted, textAlign: 'center' },
    action: { fontSize: 15, lineHeight: 23, color: colors.text },
    smallText: { ...figmaType.bodySmall, color: colors.muted },
    sources: { gap: 4 },
    sourcesTitle: { ...figmaType.bodyStrong, color: colors.text },
  });
