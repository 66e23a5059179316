/*
 * Covers the app with a centered card that holds a chip, a title, a body if there is one, and the
 * caller's own content. The outer View adds the safe area as padding and is marked as modal, so
 * that a screen reader can leave out what is behind it. `GateText` gives the caller's lines the
 * same look as the body.
 */
import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, type TextProps, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useMobileStyles } from '@/src/design/appearance';
import { Chip } from '@/src/design/Chip';
import { figmaShadow } from '@/src/design/figmaShadow';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType, paperShape } from '@/src/design/tokens';

interface GateCardProps {
  chip: string;
  title: string;
  body: string;
  children: ReactNode;
}

/** A message that covers the whole app, for example during maintenance. */
export function GateCard({ chip, title, body, children }: GateCardProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { top, bottom } = useSafeAreaInsets();
  return (
    <View aria-modal style={[styles.screen, { paddingTop: top, paddingBottom: bottom }]}>
      <ScrollView contentContainerStyle={styles.column}>
        <View style={styles.card}>
          <Chip size="small" tone="warning" label={chip} />
          <TandryText accessibilityRole="header" style={styles.title}>
            {title}
          </TandryText>
          {body ? <GateText>{body}</GateText> : null}
          {children}
        </View>
      </ScrollView>
    </View>
  );
}

/**
 * The style comes after the spread props, so it replaces any `style` that the caller passes.
 */
export function GateText(props: TextProps) {
  const { styles } = useMobileStyles(makeStyles);
  return <TandryText {...props} style={styles.text} />;
}

/**
 * The column grows to at least the height of the screen, which is what lets it center a short
 * card. A taller card makes the column longer and can be scrolled.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    screen: { flex: 1, backgroundColor: colors.canvas },
    column: { flexGrow: 1, justifyContent: 'center', padding: 20 },
    card: {
      alignSelf: 'center',
      width: '100%',
      maxWidth: 480,
      gap: 12,
      padding: 24,
      borderRadius: paperShape.card,
      backgroundColor: colors.paper,
      ...figmaShadow('paper'),
    },
    title: { ...figmaType.display, color: colors.text },
    text: { fontSize: 14, lineHeight: 21, fontWeight: '600', color: colors.muted },
  });
