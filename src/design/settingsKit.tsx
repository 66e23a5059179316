/*
 * Draws the header, group labels, cards, rows and notices of settings screens directly from views,
 * texts and buttons. Each component passes `makeStyles` to `useMobileStyles` and gets back styles,
 * and where needed colors, for the current palette. `PaperGroup` draws the card and its dividers,
 * and `FieldRow` builds one row content that it wraps in either a plain view or a button. The
 * names and props match those in `settingsComponents.tsx`, so an import from the wrong path still
 * compiles but renders a different implementation.
 */
import { useRouter } from 'expo-router';
import { Children, Fragment, type ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useTranslation } from '@/src/i18n/translator';
import { AccessiblePressable } from './AccessiblePressable';
import { AppIcon, type IconName } from './AppIcon';
import { useMobileStyles } from './appearance';
import { figmaShadow } from './figmaShadow';
import { IconButton } from './IconButton';
import { upperCased } from './Overline';
import type { MobileColors } from './palettes';
import { ReceiptDivider } from './ReceiptSheet';
import { TandryText } from './TandryText';
import { FlatField } from './TandryTextInput';
import { figmaType, paperControl } from './tokens';

/** The kit of settings-like screens. The management kit has a `FieldRow` of its own: import by path. */

interface FigmaHeaderProps {
  title: string;
  /**
   * Replaces the normal back navigation, for example to ask a question before leaving.
   */
  onBack?: () => void;
  backDisabled?: boolean;
  right?: ReactNode;
}

/**
 * Without `onBack`, the button returns to the previous screen through the router. The button is
 * present in either case; `backDisabled` blocks it but doesn't hide it. The title takes the free
 * width and is cut to one line, so a long one can't push `right` off the screen.
 */
export function FigmaHeader({ title, onBack, backDisabled = false, right }: FigmaHeaderProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  const router = useRouter();
  return (
    <View style={styles.header}>
      <IconButton
        icon="chevron-left"
        label={t('Quay lại')}
        variant="surface"
        disabled={backDisabled}
        onPress={onBack ?? router.back}
      />
      <TandryText accessibilityRole="header" numberOfLines={1} style={styles.headerTitle}>
        {title}
      </TandryText>
      {right}
    </View>
  );
}

/**
 * `muted` changes only the color. The header role lets screen reader users jump from group to
 * group.
 */
export function GroupLabel({ children, muted = false }: { children: ReactNode; muted?: boolean }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <TandryText accessibilityRole="header" style={muted ? styles.mutedLabel : styles.groupLabel}>
      {upperCased(children)}
    </TandryText>
  );
}

/** A card of rows with a divider between each two; rows that a condition switched off leave no trace. */
export function PaperGroup({ children, style }: { children: ReactNode; style?: StyleProp<ViewStyle> }) {
  const { styles } = useMobileStyles(makeStyles);
  // `toArray` removes null, undefined and booleans, and the filter removes the '' and 0 that a
  // short-circuit condition can leave. Without it such a leftover would count as a row and get a
  // divider, and React Native doesn't allow bare text inside a `View`.
  const rows = Children.toArray(children).filter((row) => row !== '' && row !== 0);
  return (
    <View style={[styles.group, style]}>
      {rows.map((row, index) => (
        <Fragment key={index}>
          {index > 0 ? <ReceiptDivider /> : null}
          {row}
        </Fragment>
      ))}
    </View>
  );
}

interface FieldRowProps {
  icon: IconName;
  /** The small line above the title. */
  meta?: string;
  /**
   * Hidden when `children` is given, but still part of the default accessibility label.
   */
  title?: string;
  onPress?: () => void;
  /**
   * "chevron" shows an arrow only on pressable rows, "none" shows nothing, and other nodes, such
   * as a switch, are placed at the end of the row.
   */
  trailing?: 'chevron' | 'none' | ReactNode;
  tone?: 'default' | 'warning';
  /**
   * Ignored without `onPress`, because the row is then a plain view.
   */
  disabled?: boolean;
  accessibilityLabel?: string;
  /** In place of the title: an input, drawn flat. */
  children?: ReactNode;
}

/**
 * `children` wins over `title`, so a row shows either an input or a title. An empty `meta` leaves
 * no blank line and lets the title use two lines instead of one.
 */
export function FieldRow({
  icon,
  meta,
  title,
  onPress,
  trailing = 'chevron',
  tone = 'default',
  disabled = false,
  accessibilityLabel,
  children,
}: FieldRowProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  // Built once, so that the plain and the pressable row can't drift apart in layout.
  const content = (
    <>
      <View style={styles.tile}>
        <AppIcon name={icon} size={20} color={colors.text} />
      </View>
      <View style={styles.words}>
        {meta ? (
          <TandryText numberOfLines={1} style={styles.meta}>
            {meta}
          </TandryText>
        ) : null}
        {children ? (
          <FlatField>{children}</FlatField>
        ) : (
          <TandryText numberOfLines={meta ? 1 : 2} style={styles.title}>
            {title}
          </TandryText>
        )}
      </View>
      {trailing === 'chevron' && onPress ? (
        <AppIcon name="chevron-right" size={18} color={colors.text} />
      ) : null}
      {trailing === 'chevron' || trailing === 'none' ? null : trailing}
    </>
  );
  // For the default tone the second entry is `false`, which React Native ignores in a style array.
  const look = [styles.row, tone === 'warning' && styles.warningRow];
  // A row that does nothing must not be announced as a button. It also keeps an input in
  // `children` from sitting inside a pressable parent. The label built below is for pressable rows
  // only: the title comes first, then the meta, and `filter(Boolean)` drops a missing part, so
  // "Ví" alone doesn't become "Ví, ".
  if (!onPress) return <View style={look}>{content}</View>;
  return (
    <AccessiblePressable
      onPress={onPress}
      disabled={disabled}
      accessibilityLabel={accessibilityLabel ?? [title, meta].filter(Boolean).join(', ')}
      style={look}
    >
      {content}
    </AccessiblePressable>
  );
}

interface NoticeCardProps {
  icon: IconName;
  children: ReactNode;
  tone?: 'warning' | 'success';
}

/**
 * The tone affects only the icon and its tile; the card and its text look the same for both tones.
 */
export function NoticeCard({ icon, children, tone = 'warning' }: NoticeCardProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  // Picks the tile background and the icon color together, so that the two always belong to the
  // same tone. The tone style follows `tile` in the array and therefore replaces its `elevated`
  // background.
  const warning = tone === 'warning';
  return (
    <View style={styles.notice}>
      <View style={[styles.tile, warning ? styles.warningTile : styles.successTile]}>
        <AppIcon name={icon} size={20} color={warning ? colors.warning : colors.success} />
      </View>
      <TandryText style={styles.noticeText}>{children}</TandryText>
    </View>
  );
}

/**
 * Called with the colors of the current palette. `words` takes the free width, which keeps the
 * trailing element at the end of the row. A row with a meta line and a title needs 16 + 21 + 2 × 8
 * = 53 points, so `minHeight` holds it at 56; a title on two lines needs 58 and makes the row
 * grow. `tile` is shared by rows and notices, so a change to it affects both.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    header: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingTop: 16 },
    headerTitle: { ...figmaType.titleSection, flex: 1, color: colors.text },
    groupLabel: { ...figmaType.overline, color: colors.primary },
    mutedLabel: { ...figmaType.overline, color: colors.muted },
    group: {
      overflow: 'hidden',
      paddingVertical: 6,
      paddingHorizontal: 8,
      borderRadius: 18,
      backgroundColor: colors.paper,
      ...figmaShadow('paper'),
    },
    row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 56, padding: 8, borderRadius: 14 },
    warningRow: { backgroundColor: colors.warningSurface },
    tile: {
      width: paperControl.iconSize,
      height: paperControl.iconSize,
      borderRadius: 12,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: colors.elevated,
    },
    words: { flex: 1, minWidth: 1 },
    meta: { color: colors.muted, fontSize: 11, lineHeight: 16, fontWeight: '600' },
    title: { ...figmaType.bodyStrong, color: colors.text },
    notice: {
      flexDirection: 'row',
      alignItems: 'center',
      gap: 12,
      padding: 16,
      borderRadius: 18,
      borderWidth: 1,
      borderColor: colors.border,
      backgroundColor: colors.surface,
    },
    warningTile: { backgroundColor: colors.warningSurface },
    successTile: { backgroundColor: colors.successSurface },
    noticeText: { ...figmaType.bodySmall, flex: 1, color: colors.muted },
  });
