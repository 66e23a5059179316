import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { AppIcon } from './AppIcon';
import { useMobileStyles } from './appearance';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';
import { figmaType, paperControl } from './tokens';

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
  const { colors, styles } = useMobileStyles(makeStyles);
  const iconColor = { info: colors.primary, success: colors.success, warning: colors.warning }[tone];
  return (
    <View accessibilityLiveRegion={liveRegion} style={[styles.card, style]}>
      <View aria-hidden style={[styles.tile, styles[`${tone}Tile`]]}>
        <AppIcon name={icons[tone]} size={20} color={iconColor} />
      </View>
      <View style={styles.words}>
        {title ? <TandryText style={[styles.title, styles[`${tone}Title`]]}>{title}</TandryText> : null}
        <TandryText style={large ? styles.largeBody : styles.body}>{body}</TandryText>
        {action ? <View style={styles.action}>{action}</View> : null}
      </View>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: {
      flexDirection: 'row',
      gap: 12,
      padding: paperControl.cardPadding,
      borderRadius: 16,
      borderWidth: 1,
      borderColor: colors.border,
      backgroundColor: colors.surface,
    },
    tile: {
      width: paperControl.iconSize,
      height: paperControl.iconSize,
      borderRadius: 12,
      alignItems: 'center',
      justifyContent: 'center',
    },
    infoTile: { backgroundColor: colors.elevated },
    successTile: { backgroundColor: colors.successSurface },
    warningTile: { backgroundColor: colors.warningSurface },
    words: { flex: 1, gap: 4, justifyContent: 'center' },
    title: figmaType.bodyStrong,
    infoTitle: { color: colors.text },
    successTitle: { color: colors.success },
    warningTitle: { color: colors.warning },
    body: { ...figmaType.bodySmall, color: colors.muted },
    largeBody: { fontSize: 15, lineHeight: 23, color: colors.text },
    action: { alignItems: 'flex-start', marginTop: 6 },
  });
