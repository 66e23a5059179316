/*
 * Draws one lesson as a marker on a timeline with a card beside it. The state decides nearly
 * everything: it selects the icon, colors, chip and text from one table, and a marker style of the
 * same name. The two flags about the last lesson affect only the line and the spacing. Screen
 * readers skip the timeline, because the card's label already contains the number, title and
 * state.
 */
import { type GestureResponderEvent, StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { Chip } from '@/src/design/Chip';
import { figmaShadow } from '@/src/design/figmaShadow';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import type { LessonPathState } from '../lessonAnswers';
import type { BlockLesson } from '../lessonBlocks';
import { lessonKindKey, lessonMinutes } from './lessonLength';

/**
 * `color` names an entry of the current palette, so the icon follows the theme. A `chipTone` of
 * null means that no chip is shown; a locked lesson has its state in the description line instead.
 * `as const` keeps the names exact for the typed icon, palette and translation lookups.
 */
const iconsAndColorsByState = {
  done: { icon: 'check', size: 20, color: 'success', chipTone: 'success', textKey: 'stateDone' },
  inProgress: {
    icon: 'flash-outline',
    size: 20,
    color: 'primary',
    chipTone: 'warning',
    textKey: 'stateInProgress',
  },
  current: {
    icon: 'chevron-right',
    size: 20,
    color: 'onPrimary',
    chipTone: 'neutral',
    textKey: 'stateCurrent',
  },
  locked: { icon: 'lock-outline', size: 18, color: 'muted', chipTone: null, textKey: 'stateLocked' },
} as const;

interface PathRowProps {
  lesson: BlockLesson;
  number: number;
  state: LessonPathState;
  /**
   * Removes the margin below the card, because the space between stages comes from the surrounding
   * list.
   */
  isLastInStage: boolean;
  /**
   * True only for the end of the whole path, where the timeline stops. The last lesson of an
   * earlier stage still has a line.
   */
  isOverallLast: boolean;
  /**
   * An extra lock from the caller. A locked lesson cannot be pressed even if this is false.
   */
  disabled: boolean;
  onPress: (press: GestureResponderEvent) => void;
}

/** Shows one lesson of the path, with its marker on the timeline. */
export function PathRow({
  lesson,
  number,
  state,
  isLastInStage,
  isOverallLast,
  disabled,
  onPress,
}: PathRowProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('learning');
  const { icon, size, color, chipTone, textKey } = iconsAndColorsByState[state];
  const { title } = lesson;
  // A locked lesson shows its state here instead of its length and kind.
  const lessonDescription =
    state === 'locked'
      ? t(textKey)
      : t('lessonMeta', { count: lessonMinutes(lesson), kind: t(lessonKindKey(lesson)) });
  // `styles[state]` works because the style sheet has one marker style for each state name.
  // Renaming a state means changing both the table and the styles. The line turns green only below
  // a completed lesson.
  return (
    <View style={styles.row}>
      <View aria-hidden style={styles.timeline}>
        <View style={[styles.marker, styles[state]]}>
          <AppIcon name={icon} size={size} color={colors[color]} />
        </View>
        {isOverallLast ? null : <View style={[styles.line, state === 'done' && styles.lineDone]} />}
      </View>
      <AccessiblePressable
        accessibilityLabel={t('lessonA11y', { number, title, state: t(textKey) })}
        disabled={disabled || state === 'locked'}
        onPress={onPress}
        style={[styles.card, state === 'current' && styles.currentCard, !isLastInStage && styles.withMargin]}
      >
        <TandryText style={[styles.title, state === 'locked' && styles.muted]}>{title}</TandryText>
        <TandryText style={styles.details}>{lessonDescription}</TandryText>
        {chipTone ? <Chip tone={chipTone} label={t(textKey)} style={styles.chip} /> : null}
      </AccessiblePressable>
    </View>
  );
}

/**
 * The card has a transparent border of 2 in its normal state, so the current lesson changes only
 * the border color and the content does not move. The line has `flex: 1` and fills the rest of the
 * row's height, including the margin below the card, so it reaches the next marker within a stage.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    row: { flexDirection: 'row', gap: 12 },
    timeline: { width: 44, alignItems: 'center' },
    marker: { width: 44, height: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center' },
    done: { backgroundColor: colors.successSurface },
    inProgress: { borderWidth: 3, borderColor: colors.primary, backgroundColor: colors.paper },
    current: { backgroundColor: colors.primary },
    locked: { backgroundColor: colors.selectedSurface },
    line: { flex: 1, width: 3, minHeight: 16, backgroundColor: colors.border },
    lineDone: { backgroundColor: colors.success },
    card: {
      flex: 1,
      gap: 2,
      padding: 14,
      borderWidth: 2,
      borderColor: 'transparent',
      borderRadius: figmaRadii.receipt,
      backgroundColor: colors.paper,
      ...figmaShadow('paper'),
    },
    currentCard: { borderColor: colors.primary },
    withMargin: { marginBottom: 12 },
    title: { ...figmaType.bodyStrong, color: colors.text },
    muted: { color: colors.muted },
    details: { ...figmaType.bodySmall, color: colors.muted },
    chip: { marginTop: 6 },
  });
