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

const looks = {
  done: { icon: 'check', size: 20, ink: 'success', chip: 'success', text: 'stateDone' },
  inProgress: { icon: 'flash-outline', size: 20, ink: 'primary', chip: 'warning', text: 'stateInProgress' },
  current: { icon: 'chevron-right', size: 20, ink: 'onPrimary', chip: 'neutral', text: 'stateCurrent' },
  locked: { icon: 'lock-outline', size: 18, ink: 'muted', chip: null, text: 'stateLocked' },
} as const;

interface PathRowProps {
  lesson: BlockLesson;
  number: number;
  state: LessonPathState;
  isLastInStage: boolean;
  isOverallLast: boolean;
  disabled: boolean;
  onPress: (press: GestureResponderEvent) => void;
}

/** One lesson on the path, with its stop on the rail beside it. */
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
  const { icon, size, ink, chip, text } = looks[state];
  const { title } = lesson;
  const meta =
    state === 'locked'
      ? t(text)
      : t('lessonMeta', { count: lessonMinutes(lesson), kind: t(lessonKindKey(lesson)) });
  return (
    <View style={styles.row}>
      <View aria-hidden style={styles.rail}>
        <View style={[styles.stop, styles[state]]}>
          <AppIcon name={icon} size={size} color={colors[ink]} />
        </View>
        {isOverallLast ? null : <View style={[styles.line, state === 'done' && styles.lineDone]} />}
      </View>
      <AccessiblePressable
        accessibilityLabel={t('lessonA11y', { number, title, state: t(text) })}
        disabled={disabled || state === 'locked'}
        onPress={onPress}
        style={[styles.card, state === 'current' && styles.currentCard, !isLastInStage && styles.spaced]}
      >
        <TandryText style={[styles.title, state === 'locked' && styles.muted]}>{title}</TandryText>
        <TandryText style={styles.meta}>{meta}</TandryText>
        {chip ? <Chip tone={chip} label={t(text)} style={styles.chip} /> : null}
      </AccessiblePressable>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    row: { flexDirection: 'row', gap: 12 },
    rail: { width: 44, alignItems: 'center' },
    stop: { width: 44, height: 44, borderRadius: 22, alignItems: 'center', justifyContent: 'center' },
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
    spaced: { marginBottom: 12 },
    title: { ...figmaType.bodyStrong, color: colors.text },
    muted: { color: colors.muted },
    meta: { ...figmaType.bodySmall, color: colors.muted },
    chip: { marginTop: 6 },
  });
