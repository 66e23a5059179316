/*
 * Lays out a reading card: a label for its kind, the lesson title, optional text, a list of
 * checked points, and a line with the word count and reading time. The picture is decoration that
 * gives way when space is short. The same word count feeds both the displayed number and the
 * reading time.
 */
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { Overline } from '@/src/design/Overline';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { LearningCard } from '../LearningCard';
import { type CardBlock as Card, countWords } from '../lessonBlocks';
import { getReadingSeconds } from './readingSeconds';

/** Shows a lesson card with text to read. */
export function CardBlock({ block, lessonTitle }: { block: Card; lessonTitle: string }) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('learning');
  // Dividing by the font scale measures the height in terms of the text size. A height of 800
  // shows the picture at scale 1, but at scale 1.3 it counts as about 615, which is below the
  // limit of 640.
  const { height, fontScale } = useWindowDimensions();
  const { kind, text, points = [] } = block;
  // Counts the words of the text and the points; the title and the label are left out.
  const wordCount = [text ?? '', ...points].reduce((sum, part) => sum + countWords(part), 0);
  // Each point's text is also its React key, so the points of one card must differ from each
  // other.
  return (
    <LearningCard style={styles.card}>
      <Overline muted={false}>{t(`${kind}Label`)}</Overline>
      {/* On a small screen or with large text, there is no space for the picture. */}
      {height / fontScale > 640 ? <PaperArt id="saveJar" style={styles.art} /> : null}
      <TandryText accessibilityRole="header" style={styles.title}>
        {lessonTitle}
      </TandryText>
      {text ? <TandryText style={styles.text}>{text}</TandryText> : null}
      {points.map((point) => (
        <View key={point} style={styles.point}>
          <AppIcon name="check" size={20} color={colors.success} />
          <TandryText style={[styles.text, styles.pointText]}>{point}</TandryText>
        </View>
      ))}
      <TandryText style={styles.meta}>
        {t('cardReadingMeta', { words: wordCount, seconds: getReadingSeconds(wordCount) })}
      </TandryText>
    </LearningCard>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: { gap: 12, padding: 20 },
    art: { alignSelf: 'center', width: 112, height: 112 },
    title: { ...figmaType.display, color: colors.text },
    text: { fontSize: 16, lineHeight: 25, color: colors.text },
    point: { flexDirection: 'row', gap: 10 },
    pointText: { flex: 1 },
    meta: { ...figmaType.bodySmall, color: colors.muted },
  });
