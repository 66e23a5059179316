/*
 * Draws a card with a colored strip on its left edge and, from top to bottom, an optional chip, a
 * title, a body and any children. An empty body is left out, so that it doesn't add a second gap.
 * The remaining props go to the outer View, which lets the caller decide whether a screen reader
 * announces the card when it changes.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View, type ViewProps } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { figmaShadow } from '@/src/design/figmaShadow';
import { getBackgroundStyle } from '@/src/design/memoizeStyle';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';

interface BannerCardProps extends Pick<ViewProps, 'accessibilityLiveRegion'> {
  /** The color of the card's left edge. It shows how important the message is. */
  edgeColor: string;
  chip?: ReactNode;
  title: string;
  body: string;
  children?: ReactNode;
}

/** A card with a message from TanDry. */
export function BannerCard({ edgeColor, chip, title, body, children, ...props }: BannerCardProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View {...props} style={styles.card}>
      <View style={[styles.edge, getBackgroundStyle(edgeColor)]} />
      {chip}
      <TandryText accessibilityRole="header" style={styles.title}>
        {title}
      </TandryText>
      {body ? <TandryText style={styles.body}>{body}</TandryText> : null}
      {children}
    </View>
  );
}

/**
 * The edge is positioned absolutely, so it takes no space in the layout. The left padding is 20
 * instead of 16 to make up for its width of 4, and the hidden overflow cuts it off at the rounded
 * corners.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    card: {
      gap: 6,
      padding: 16,
      paddingLeft: 20,
      borderRadius: 18,
      overflow: 'hidden',
      backgroundColor: colors.surface,
      ...figmaShadow('paper'),
    },
    edge: { position: 'absolute', left: 0, top: 0, bottom: 0, width: 4 },
    title: { ...figmaType.titleSection, lineHeight: 22, color: colors.text },
    body: { ...figmaType.bodySmall, fontSize: 13, lineHeight: 19, color: colors.muted },
  });
