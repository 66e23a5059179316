/*
 * Draws a dashed button with a plus sign in one of two layouts: a full row with an optional
 * description, or a narrow, tall card for a list that scrolls sideways. Both share the border and
 * the icon and call the same `onPress`.
 */
import { type DimensionValue, StyleSheet, View } from 'react-native';
import { AccessiblePressable } from './AccessiblePressable';
import { AppIcon } from './AppIcon';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';
import { figmaRadii, figmaType, paperControl } from './tokens';

interface DashedAddCardProps {
  label: string;
  /** A second line of text. It is only shown in the "wide" layout. */
  description?: string;
  layout?: 'wide' | 'card';
  /**
   * Only used by the "card" layout. The "wide" layout takes the width of its container.
   */
  cardWidth?: DimensionValue;
  onPress: () => void;
}

/** A card with a dashed border at the end of a list. Pressing it adds an item. */
export function DashedAddCard({
  label,
  description,
  layout = 'wide',
  cardWidth = 110,
  onPress,
}: DashedAddCardProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  // Created before the layout is chosen, because both layouts start with it.
  const plusIcon = (
    <View style={styles.iconCircle}>
      <AppIcon name="plus" size={20} color={colors.primary} />
    </View>
  );
  if (layout === 'card') {
    // The label stays on one line so that it can't grow the content of the fixed height. At the
    // default width of 110, the border (2 × 1.5) and the padding (2 × 8) leave 91 for it, and
    // longer text is cut off.
    return (
      <AccessiblePressable onPress={onPress} style={[styles.outline, styles.card, { width: cardWidth }]}>
        {plusIcon}
        <TandryText numberOfLines={1} style={styles.cardLabel}>
          {label}
        </TandryText>
      </AccessiblePressable>
    );
  }
  // An empty description is left out like a missing one, so no blank line remains below the label.
  return (
    <AccessiblePressable onPress={onPress} style={[styles.outline, styles.wide]}>
      {plusIcon}
      <View style={styles.texts}>
        <TandryText style={styles.label}>{label}</TandryText>
        {description ? <TandryText style={styles.description}>{description}</TandryText> : null}
      </View>
    </AccessiblePressable>
  );
}

/**
 * The radius of `iconCircle` is half its size, which makes it round. Keep the two in step.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    outline: {
      borderWidth: 1.5,
      borderStyle: 'dashed',
      borderColor: colors.muted,
      borderRadius: figmaRadii.card,
    },
    wide: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      paddingVertical: 14,
      paddingHorizontal: paperControl.cardPadding,
    },
    card: { height: 162, alignItems: 'center', justifyContent: 'center', gap: 10, paddingHorizontal: 8 },
    iconCircle: {
      width: 36,
      height: 36,
      borderRadius: 18,
      borderWidth: 1.5,
      borderColor: colors.primary,
      alignItems: 'center',
      justifyContent: 'center',
    },
    texts: { flex: 1 },
    label: { ...figmaType.bodyStrong, color: colors.text },
    description: { ...figmaType.bodySmall, color: colors.muted },
    cardLabel: { ...figmaType.button, color: colors.primary, textAlign: 'center' },
  });
