import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { AccessiblePressable } from './AccessiblePressable';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';
import { spacing } from './screenTokens';
import { TandryText } from './TandryText';
import { figmaType, paperControl, paperShape } from './tokens';

interface SurfaceProps {
  children: ReactNode;
  /** The tinted fill. */
  peach?: boolean;
  style?: StyleProp<ViewStyle>;
}

/** A card. */
export function Surface({ children, peach = false, style }: SurfaceProps) {
  const { styles } = useMobileStyles(makeStyles);
  return <View style={[styles.surface, peach && styles.peach, style]}>{children}</View>;
}

interface SectionTitleProps {
  title: string;
  action?: string;
  onAction?: () => void;
}

/** The head of a section, with a text button at its end when it has something to do. */
export function SectionTitle({ title, action, onAction }: SectionTitleProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.section}>
      <TandryText accessibilityRole="header" style={styles.sectionTitle}>
        {title}
      </TandryText>
      {action && onAction ? (
        <AccessiblePressable onPress={onAction} hitSlop={11} style={styles.sectionAction}>
          <TandryText style={styles.sectionActionLabel}>{action}</TandryText>
        </AccessiblePressable>
      ) : null}
    </View>
  );
}

/** The label above a form input. */
export function FieldLabel({ children }: { children: ReactNode }) {
  const { styles } = useMobileStyles(makeStyles);
  return <TandryText style={styles.fieldLabel}>{children}</TandryText>;
}

/** What to know about a form input, below it. */
export function FieldHint({ children }: { children: ReactNode }) {
  const { styles } = useMobileStyles(makeStyles);
  return <TandryText style={styles.fieldHint}>{children}</TandryText>;
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    surface: {
      padding: paperControl.cardPadding,
      borderRadius: paperShape.card,
      borderWidth: 1,
      borderColor: colors.border,
      backgroundColor: colors.surface,
    },
    peach: { backgroundColor: colors.elevated },
    section: {
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'space-between',
      gap: 12,
      paddingTop: spacing.section,
      paddingBottom: 12,
    },
    sectionTitle: { flex: 1, color: colors.text, fontSize: 16, lineHeight: 26, fontWeight: '800' },
    // As high as the title beside it; the finger gets its room around it.
    sectionAction: { minHeight: 26, justifyContent: 'center' },
    sectionActionLabel: { color: colors.primary, fontSize: 14, fontWeight: '700' },
    fieldHint: { ...figmaType.bodySmall, marginTop: 8, color: colors.muted },
    fieldLabel: { marginTop: 14, marginBottom: 8, color: colors.text, fontSize: 12, fontWeight: '800' },
  });
