/*
 * Draws a card that pairs a tinted icon tile with a message. `Notice` derives the icon from its
 * tone, stacks an optional title, the body and an optional action, and passes them as children to
 * `NoticeBase`. That component colors the tile and forwards everything else to `TileRow`. Both
 * read the same `makeStyles`, where the tone selects entries by name.
 */
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewProps, type ViewStyle } from 'react-native';
import { AppIcon, type IconName } from './AppIcon';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';
import { TileRow } from './TileRow';
import { figmaType, paperControl } from './tokens';

/**
 * Each tone is also part of a style key, such as `dangerTile`, and each one except `info` is a key
 * of `colors`. A new tone needs both entries.
 */
type Tone = 'info' | 'success' | 'warning' | 'danger';

interface NoticeBaseProps extends Pick<ViewProps, 'accessibilityRole' | 'accessibilityLiveRegion'> {
  icon: IconName;
  iconSize?: number;
  tone: Tone;
  /** The text of the notice. */
  children: ReactNode;
  endElement?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/** The base of all notices: a card with an icon. */
export function NoticeBase({ icon, iconSize = 20, tone, style, ...props }: NoticeBaseProps) {
  // `children`, `endElement` and the accessibility props stay in `props` and reach `TileRow`
  // through the spread. The caller's `style` comes after `styles.card`, so it can override the
  // card.
  const { colors, styles } = useMobileStyles(makeStyles);
  return (
    <TileRow
      {...props}
      tile={<AppIcon name={icon} size={iconSize} color={tone === 'info' ? colors.primary : colors[tone]} />}
      tileStyle={styles[`${tone}Tile`]}
      style={[styles.card, style]}
    />
  );
}

interface NoticeProps {
  /**
   * `danger` is left out because `iconByTone` has no icon for it and `makeStyles` has no
   * `dangerTitle`.
   */
  tone?: 'info' | 'success' | 'warning';
  title?: string;
  body: string;
  action?: ReactNode;
  /** How screen readers announce a change of the text. */
  liveRegion?: 'polite' | 'assertive' | 'none';
  /** Makes the text larger. Use this for longer explanations. */
  hasLargeText?: boolean;
  style?: StyleProp<ViewStyle>;
}

const iconByTone = {
  info: 'star-four-points-outline',
  success: 'check',
  warning: 'alert-circle-outline',
} as const;

export function Notice({
  tone = 'info',
  title,
  body,
  action,
  liveRegion,
  hasLargeText = false,
  style,
}: NoticeProps) {
  // The title is tested for truthiness, so an empty string adds no title line, just like a missing
  // one.
  const { styles } = useMobileStyles(makeStyles);
  return (
    <NoticeBase icon={iconByTone[tone]} tone={tone} accessibilityLiveRegion={liveRegion} style={style}>
      {title ? <TandryText style={[styles.title, styles[`${tone}Title`]]}>{title}</TandryText> : null}
      <TandryText style={hasLargeText ? styles.largeBody : styles.body}>{body}</TandryText>
      {action ? <View style={styles.action}>{action}</View> : null}
    </NoticeBase>
  );
}

/**
 * `largeBody` also changes the color from `muted` to `text`, so the two body styles differ in more
 * than size.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: {
      alignItems: 'flex-start',
      padding: paperControl.cardPadding,
      borderRadius: 16,
      borderWidth: 1,
      borderColor: colors.border,
      backgroundColor: colors.surface,
    },
    infoTile: { backgroundColor: colors.elevated },
    successTile: { backgroundColor: colors.successSurface },
    warningTile: { backgroundColor: colors.warningSurface },
    dangerTile: { backgroundColor: colors.dangerSurface },
    title: { ...figmaType.bodyStrong, marginBottom: 4 },
    infoTitle: { color: colors.text },
    successTitle: { color: colors.success },
    warningTitle: { color: colors.warning },
    body: { ...figmaType.bodySmall, color: colors.muted },
    largeBody: { fontSize: 15, lineHeight: 23, color: colors.text },
    action: { alignItems: 'flex-start', marginTop: 10 },
  });
