/*
 * Lays out a section heading with an optional small line above the title and an optional button at
 * the right. The button is either a text link or a round plus icon, and it appears only when the
 * props it depends on are present.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { AccessiblePressable } from './AccessiblePressable';
import { AppIcon } from './AppIcon';
import { useMobileStyles } from './appearance';
import { Overline } from './Overline';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';
import { figmaType } from './tokens';

interface SectionHeaderProps {
  overline?: string;
  title: string;
  /**
   * `link` needs both `actionLabel` and `onAction`, while `add` needs only `onAction`. If one of
   * them is missing, no button is rendered.
   */
  action?: 'none' | 'link' | 'add';
  actionLabel?: string;
  /**
   * Used only by `add`, which shows an icon without text. It falls back to `actionLabel`.
   */
  actionAccessibilityLabel?: string;
  onAction?: () => void;
  style?: StyleProp<ViewStyle>;
}

export function SectionHeader({
  overline,
  title,
  action = 'none',
  actionLabel,
  actionAccessibilityLabel,
  onAction,
  style,
}: SectionHeaderProps) {
  // The texts take all the remaining width, so a long title wraps instead of pushing the button
  // out. For the link, a height of 26 plus a `hitSlop` of 11 above and below gives a press area 48
  // high.
  const { colors, styles } = useMobileStyles(makeStyles);
  return (
    <View style={[styles.row, style]}>
      <View style={styles.texts}>
        {overline ? <Overline muted={false}>{overline}</Overline> : null}
        <TandryText accessibilityRole="header" style={styles.title}>
          {title}
        </TandryText>
      </View>
      {action === 'link' && actionLabel && onAction ? (
        <AccessiblePressable onPress={onAction} hitSlop={11} style={styles.link}>
          <TandryText style={styles.linkLabel}>{actionLabel}</TandryText>
        </AccessiblePressable>
      ) : null}
      {action === 'add' && onAction ? (
        <AccessiblePressable
          onPress={onAction}
          accessibilityLabel={actionAccessibilityLabel ?? actionLabel}
          style={styles.add}
        >
          <AppIcon name="plus" size={22} color={colors.primary} />
        </AccessiblePressable>
      ) : null}
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    row: { flexDirection: 'row', alignItems: 'flex-end', justifyContent: 'space-between', gap: 12 },
    texts: { flex: 1, gap: 2 },
    title: { ...figmaType.titleSection, color: colors.text },
    // The link is only as high as its text, but `hitSlop` makes it easier to press.
    link: { minHeight: 26, justifyContent: 'center' },
    linkLabel: { ...figmaType.bodyStrong, color: colors.primary },
    add: {
      width: 40,
      height: 40,
      borderRadius: 20,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: colors.selectedSurface,
    },
  });
