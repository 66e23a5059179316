import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { Overline } from '@/src/design/Overline';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { LearningCard } from '../LearningCard';

interface QuestionCardProps {
  label: string;
  question: string;
  children: ReactNode;
}

/** A card with a question and the controls to answer it. */
export function QuestionCard({ label, question, children }: QuestionCardProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <LearningCard style={styles.card}>
      <Overline muted={false}>{label}</Overline>
      <TandryText accessibilityRole="header" style={styles.question}>
        {question}
      </TandryText>
      {children}
    </LearningCard>
  );
}

/** Tells the user how to answer the question. */
export function Hint({ children }: { children: string }) {
  const { styles } = useMobileStyles(makeStyles);
  return <TandryText style={styles.hint}>{children}</TandryText>;
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: { gap: 14, padding: 20 },
    question: { fontSize: 18, lineHeight: 26, fontWeight: '800', color: colors.text },
    hint: { ...figmaType.bodySmall, color: colors.muted },
  });
