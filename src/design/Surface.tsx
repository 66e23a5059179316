/*
 * Holds the basic building blocks of forms and sections: a bordered card, a section heading with
 * an optional text button, and the texts above and below a form field. The components don't call
 * each other, but they share one `makeStyles`, so a change to a color or margin there affects each
 * place that uses it.
 */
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
  /** Whether the background is colored. */
  peach?: boolean;
  /**
   * Applied last, so it overrides both the card style and the `peach` background.
   */
  style?: StyleProp<ViewStyle>;
}

export function Surface({ children, peach = false, style }: SurfaceProps) {
  // `peach` replaces only the background color. The border, radius and padding stay the same.
  const { styles } = useMobileStyles(makeStyles);
  return <View style={[styles.surface, peach && styles.peach, style]}>{children}</View>;
}

interface SectionTitleProps {
  title: string;
  /**
   * The text of the button. Without this text or without `onAction`, only the title is shown.
   */
  action?: string;
  onAction?: () => void;
}

/** The heading of a section, with an optional text button. */
export function SectionTitle({ title, action, onAction }: SectionTitleProps) {
  // The title has `flex: 1`, so it wraps before it reaches the button. The button is at least 26
  // high, and a `hitSlop` of 11 on each side makes the press area at least 48 high.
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

/** The label above a form field. */
export function FieldLabel({ children }: { children: ReactNode }) {
  // The label brings its own margins, 14 above and 8 below, so a field placed under it needs no
  // top margin.
  const { styles } = useMobileStyles(makeStyles);
  return <TandryText style={styles.fieldLabel}>{children}</TandryText>;
}

/** An explanation below a form field. */
export function FieldHint({ children }: { children: ReactNode }) {
  // The hint adds 8 above itself and nothing below, so the next element must bring its own space.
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
    // The button is only as high as the title, but `hitSlop` makes it easier to press.
    sectionAction: { minHeight: 26, justifyContent: 'center' },
    sectionActionLabel: { color: colors.primary, fontSize: 14, fontWeight: '700' },
    fieldHint: { ...figmaType.bodySmall, marginTop: 8, color: colors.muted },
    fieldLabel: { marginTop: 14, marginBottom: 8, color: colors.text, fontSize: 12, fontWeight: '800' },
  });
