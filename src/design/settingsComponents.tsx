/*
 * Provides the header, group labels, cards, rows and notices of settings screens as thin layers
 * over shared components such as `TitleBar`, `TileRow` and `NoticeBase`. Each component gets its
 * styles by passing `makeStyles` to `useMobileStyles`, so the colors come from there and not from
 * fixed values. `PaperGroup` works with any children and only adds dividers, while `FieldRow`
 * decides by `onPress` whether it is a button. Only spacing, text sizes and tones are set here;
 * the layout belongs to the shared components.
 */
import { Children, Fragment, type ReactNode } from 'react';
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import { AppIcon, type IconName } from './AppIcon';
import { useMobileStyles } from './appearance';
import { NoticeBase } from './Notice';
import { convertToUppercase } from './Overline';
import { PaperCard } from './PaperCard';
import type { MobileColors } from './palettes';
import { ReceiptDivider } from './ReceiptSheet';
import { TandryText } from './TandryText';
import { RowDetails, RowTitle, TileRow } from './TileRow';
import { TitleBar } from './TitleBar';
import { figmaType } from './tokens';

interface FigmaHeaderProps {
  title: string;
  onBack?: () => void;
  backDisabled?: boolean;
  right?: ReactNode;
}

export function FigmaHeader({ title, onBack, backDisabled = false, right }: FigmaHeaderProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <TitleBar
      title={title}
      maxTitleLines={1}
      backIcon="chevron-left"
      backDisabled={backDisabled}
      onBack={onBack}
      style={styles.header}
    >
      {right}
    </TitleBar>
  );
}

/**
 * The text itself is converted, so screen readers and tests find the upper-case form: "Chế độ"
 * becomes "CHẾ ĐỘ".
 */
export function GroupLabel({ children, muted = false }: { children: ReactNode; muted?: boolean }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <TandryText accessibilityRole="header" style={muted ? styles.mutedLabel : styles.groupLabel}>
      {convertToUppercase(children)}
    </TandryText>
  );
}

/** A card with dividers between its rows. */
export function PaperGroup({ children, style }: { children: ReactNode; style?: StyleProp<ViewStyle> }) {
  const { styles } = useMobileStyles(makeStyles);
  // `toArray` already drops null, undefined and booleans. The filter also drops the empty string
  // and 0 that `text && <Row />` or `count && <Row />` leave behind; they would otherwise get a
  // divider of their own. Three remaining rows get two dividers.
  const visibleRows = Children.toArray(children).filter((row) => row !== '' && row !== 0);
  return (
    <PaperCard style={[styles.group, style]}>
      {visibleRows.map((row, index) => (
        <Fragment key={index}>
          {index > 0 ? <ReceiptDivider /> : null}
          {row}
        </Fragment>
      ))}
    </PaperCard>
  );
}

interface FieldRowProps {
  icon: IconName;
  /** A small line of text above the title. */
  meta?: string;
  /**
   * Still useful when `children` replaces it on screen, because the spoken label of a pressable
   * row is built from it.
   */
  title?: string;
  onPress?: () => void;
  /**
   * The words "chevron" and "none" are reserved; another node is shown as it is. Passing null
   * shows nothing, since the default only replaces undefined.
   */
  trailing?: 'chevron' | 'none' | ReactNode;
  tone?: 'default' | 'warning';
  /**
   * Has an effect only together with `onPress`, and so does `accessibilityLabel`.
   */
  disabled?: boolean;
  accessibilityLabel?: string;
  /** An input that is shown instead of the title. */
  children?: ReactNode;
}

/**
 * The press props are spread in only when `onPress` exists, so a row without it passes no handler,
 * label or disabled state to `TileRow`. The label joins the title and meta, "Ví" and "3 ví" giving
 * "Ví, 3 ví", and skips a missing part without leaving a comma. The title may use two lines, but
 * only one when a meta line takes up space above it.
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
  // A chevron promises that the row opens something, so a row without `onPress` gets none even
  // though "chevron" is the default.
  const chevronIcon = onPress ? <AppIcon name="chevron-right" size={18} color={colors.text} /> : null;
  return (
    <TileRow
      tile={<AppIcon name={icon} size={20} color={colors.text} />}
      endElement={trailing === 'chevron' ? chevronIcon : trailing === 'none' ? null : trailing}
      style={[styles.row, tone === 'warning' && styles.warningRow]}
      {...(onPress && {
        onPress,
        disabled,
        accessibilityLabel: accessibilityLabel ?? [title, meta].filter(Boolean).join(', '),
      })}
    >
      <RowDetails style={styles.meta}>{meta}</RowDetails>
      <RowTitle input={children} maxLines={meta ? 1 : 2}>
        {title}
      </RowTitle>
    </TileRow>
  );
}

interface NoticeCardProps {
  icon: IconName;
  children: ReactNode;
  tone?: 'warning' | 'success';
}

export function NoticeCard({ icon, children, tone = 'warning' }: NoticeCardProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <NoticeBase icon={icon} tone={tone} style={styles.notice}>
      <TandryText style={styles.noticeText}>{children}</TandryText>
    </NoticeBase>
  );
}

/**
 * Stands below the components that use it, which works because they read it only when they render,
 * after the whole module has been loaded.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    header: { paddingTop: 16 },
    groupLabel: { ...figmaType.overline, color: colors.primary },
    mutedLabel: { ...figmaType.overline, color: colors.muted },
    group: { overflow: 'hidden' },
    row: { minHeight: 56, padding: 8, borderRadius: 14 },
    warningRow: { backgroundColor: colors.warningSurface },
    meta: { fontSize: 11, lineHeight: 16 },
    notice: { alignItems: 'center', borderRadius: 18 },
    noticeText: { ...figmaType.bodySmall, color: colors.muted },
  });
