import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewProps, type ViewStyle } from 'react-native';
import { AppIcon, type IconName } from './AppIcon';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';
import { TileRow } from './TileRow';
import { figmaType, paperControl } from './tokens';

type Tone = 'info' | 'success' | 'warning' | 'danger';

interface NoticePaperProps extends Pick<ViewProps, 'accessibilityRole' | 'accessibilityLiveRegion'> {
  icon: IconName;
  iconSize?: number;
  tone: Tone;
  /** The words. */
  children: ReactNode;
  end?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/** The body of every notice: a card whose icon wears the colours of its tone. */
export function NoticePaper({ icon, iconSize = 20, tone, style, ...props }: NoticePaperProps) {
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
  tone?: 'info' | 'success' | 'warning';
  title?: string;
  body: string;
  action?: ReactNode;
  /** Announces the notice when it changes. */
  liveRegion?: 'polite' | 'assertive' | 'none';
  /** For words that are there to be read, not just noticed. */
  large?: boolean;
  style?: StyleProp<ViewStyle>;
}

const icons = {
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
  large = false,
  style,
}: NoticeProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <NoticePaper icon={icons[tone]} tone={tone} accessibilityLiveRegion={liveRegion} style={style}>
      {title ? <TandryText style={[styles.title, styles[`${tone}Title`]]}>{title}</TandryText> : null}
      <TandryText style={large ? styles.largeBody : styles.body}>{body}</TandryText>
      {action ? <View style={styles.action}>{action}</View> : null}
    </NoticePaper>
  );
}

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
