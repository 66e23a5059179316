/*
 * Shows the next lesson with its length and a start button, or a closing message when there is no
 * lesson left. The caller chooses the lesson and supplies its state and draft position; this card
 * only turns them into texts. Both versions share one decorated frame. With large text, the frame
 * drops its picture and the lesson title uses the space.
 */
import type { ReactNode } from 'react';
import { type GestureResponderEvent, StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import { figmaShadow } from '@/src/design/figmaShadow';
import { isTextLarge } from '@/src/design/isTextLarge';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import type { LessonPathState } from '../lessonAnswers';
import type { BlockLesson } from '../lessonBlocks';
import { lessonMinutes } from './lessonLength';

interface TodayLessonCardProps {
  /** The suggested lesson. Null if all lessons are completed. */
  lesson: BlockLesson | null;
  /**
   * Selects the button label and the kind of length text. It has no effect when `lesson` is null.
   */
  state: LessonPathState;
  /** The card at which a started lesson continues. The first card is 1. */
  draftCard?: number;
  /**
   * The number of cards in the started lesson. The position is shown only if this and `draftCard`
   * are both given.
   */
  draftTotal?: number;
  disabled: boolean;
  onStart: (press?: GestureResponderEvent) => void;
}

/**
 * `satisfies` requires a label for each state but keeps the exact key names for the translator. A
 * new state therefore fails to compile until it has a label here.
 */
const buttonLabelKeys = {
  done: 'replayLesson',
  inProgress: 'continueLesson',
  current: 'startLesson',
  locked: 'startLesson',
} satisfies Record<LessonPathState, string>;

/** Suggests the lesson that the user should do next. */
export function TodayLessonCard({
  lesson,
  state,
  draftCard,
  draftTotal,
  disabled,
  onStart,
}: TodayLessonCardProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('learning');
  // With no lesson there is no title and no button, so the small heading takes the header role
  // that the lesson title has otherwise.
  if (!lesson) {
    return (
      <HighlightedCard>
        <TandryText accessibilityRole="header" style={styles.overline}>
          {t('allDoneTitle').toUpperCase()}
        </TandryText>
        <TandryText style={styles.meta}>{t('allDoneBody')}</TandryText>
      </HighlightedCard>
    );
  }
  const count = lessonMinutes(lesson);
  // Undefined or 0 in either number falls back to the plain length, so no incomplete position such
  // as "card 3 of 0" appears. The button depends on the state alone and still offers to continue.
  const isInProgress = state === 'inProgress' && draftCard && draftTotal;
  return (
    <HighlightedCard>
      <TandryText style={styles.overline}>{t('todayLesson').toUpperCase()}</TandryText>
      <TandryText accessibilityRole="header" style={[styles.title, isTextLarge() && styles.fullWidth]}>
        {lesson.title}
      </TandryText>
      <TandryText style={styles.meta}>
        {isInProgress
          ? t('minutesDraft', { count, current: draftCard, total: draftTotal })
          : t('minutes', { count })}
      </TandryText>
      <FigmaButton
        variant="coral"
        size="medium"
        label={t(buttonLabelKeys[state])}
        disabled={disabled}
        onPress={onStart}
        style={styles.button}
      />
    </HighlightedCard>
  );
}

/**
 * The dashed border and the picture are positioned absolutely, so they take no space in the
 * layout. They come before the children, which are therefore drawn on top.
 */
function HighlightedCard({ children }: { children: ReactNode }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.card}>
      <View aria-hidden style={styles.dashedBorder} />
      {isTextLarge() ? null : <PaperArt id="moneyBloomScene" style={styles.art} />}
      {children}
    </View>
  );
}

/**
 * Used for the picture and for the right margin of the texts beside it. The picture starts 16 + 72
 * = 88 from the card's right edge, and the text ends at 22 + 72 = 94, which leaves a gap of 6.
 */
const pictureSize = 72;

/**
 * Adding "4D" to `onCamera` gives about 30 percent opacity, which works only if that color is
 * written as six hex digits. The dashed border lies 8 inside the card, so its radius is 8 smaller
 * to keep the corners parallel.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: {
      gap: 6,
      padding: 22,
      borderRadius: figmaRadii.card,
      backgroundColor: colors.camera,
      ...figmaShadow('paper'),
    },
    dashedBorder: {
      position: 'absolute',
      top: 8,
      left: 8,
      right: 8,
      bottom: 8,
      borderWidth: 1.5,
      borderStyle: 'dashed',
      borderColor: `${colors.onCamera}4D`,
      borderRadius: figmaRadii.card - 8,
      pointerEvents: 'none',
    },
    art: { position: 'absolute', top: 16, right: 16, width: pictureSize, height: pictureSize },
    overline: { ...figmaType.overline, marginRight: pictureSize, color: colors.onCamera },
    title: { ...figmaType.display, marginRight: pictureSize, color: colors.onCamera },
    // With large text, the picture is hidden, so the title can use the full width.
    fullWidth: { marginRight: 0 },
    meta: { ...figmaType.bodySmall, color: colors.onCamera },
    button: { alignSelf: 'flex-start', marginTop: 8 },
  });
