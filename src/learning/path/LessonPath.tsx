/*
 * Groups the lessons by stage and draws a header and one row per lesson. The grouping depends only
 * on the stages and lessons, while the state of each lesson is looked up during rendering. Presses
 * go back to the caller together with the lesson.
 */
import { useMemo } from 'react';
import { type GestureResponderEvent, StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { Overline } from '@/src/design/Overline';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import type { LessonPathState } from '../lessonAnswers';
import type { BlockLesson, BlockStage } from '../lessonBlocks';
import { PathRow } from './PathRow';
import { buildPathStages } from './pathStages';

interface LessonPathProps {
  stages: readonly BlockStage[];
  /** The lessons in the order in which the user completes them. */
  lessons: readonly BlockLesson[];
  /**
   * Keyed by lesson id. A lesson without an entry is shown as locked.
   */
  states: ReadonlyMap<string, LessonPathState>;
  /**
   * Blocks all rows at once, whatever the state of each lesson.
   */
  disabled: boolean;
  onOpen: (lesson: BlockLesson, press?: GestureResponderEvent) => void;
}

/** Shows all lessons, grouped by stage. */
export function LessonPath({ stages, lessons, states, disabled, onOpen }: LessonPathProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('learning');
  // Progress is not an input here, so a completed lesson redraws its row without grouping again.
  // New arrays from the caller do cause a new grouping.
  const pathStages = useMemo(() => buildPathStages(stages, lessons), [stages, lessons]);
  // The default title replaces only an undefined stage title. `position` carries the remaining
  // fields of each entry, which give `PathRow` its number and its two end-of-list flags.
  return (
    <View style={styles.path}>
      {pathStages.map(({ stageId, order, title = t('pathTitle'), lessons: stageLessons }) => (
        <View key={stageId}>
          <View style={styles.header}>
            <Overline>{`${t('stage')} ${order}`}</Overline>
            <TandryText accessibilityRole="header" style={styles.title}>
              {title}
            </TandryText>
          </View>
          {stageLessons.map(({ lesson, ...position }) => (
            <PathRow
              key={lesson.lessonId}
              {...position}
              lesson={lesson}
              state={states.get(lesson.lessonId) ?? 'locked'}
              disabled={disabled}
              onPress={(press) => onOpen(lesson, press)}
            />
          ))}
        </View>
      ))}
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    path: { gap: 28 },
    header: { marginBottom: 12 },
    title: { ...figmaType.titleSection, color: colors.text },
  });
