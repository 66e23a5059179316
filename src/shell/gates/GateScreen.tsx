/*
 * Fills the screen with a picture, a title and, if they are given, a body and some buttons, all
 * centered in a column that scrolls when it is too long. The last two are left out when empty,
 * because an empty element would still add its gap and margin.
 */
import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { useMobileStyles } from '@/src/design/appearance';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import type { PaperArtId } from '@/src/design/paperAssets';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';

interface GateScreenProps {
  art: PaperArtId;
  title: string;
  body?: string;
  /** The buttons below the message. */
  children?: ReactNode;
}

/** A screen that shows only a message, for example that a page doesn't exist. */
export function GateScreen({ art, title, body, children }: GateScreenProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <SafeAreaView style={styles.screen}>
      <ScrollView contentContainerStyle={styles.column}>
        <PaperArt id={art} style={styles.art} />
        <TandryText accessibilityRole="header" style={styles.title}>
          {title}
        </TandryText>
        {body ? <TandryText style={styles.body}>{body}</TandryText> : null}
        {children ? <View style={styles.actions}>{children}</View> : null}
      </ScrollView>
    </SafeAreaView>
  );
}

/**
 * The column is at most 720 wide and centers itself, so a window 1000 wide leaves 140 free on each
 * side. Margins add to the gap of 8: there is 16 + 8 = 24 between picture and title, and 8 + 24 =
 * 32 above the buttons.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    screen: { flex: 1, backgroundColor: colors.canvas },
    column: {
      flexGrow: 1,
      justifyContent: 'center',
      alignSelf: 'center',
      width: '100%',
      maxWidth: 720,
      gap: 8,
      padding: 24,
    },
    art: { alignSelf: 'center', width: 112, height: 112, marginBottom: 16 },
    title: { ...figmaType.display, color: colors.text, textAlign: 'center' },
    body: { fontSize: 15, lineHeight: 23, color: colors.muted, textAlign: 'center' },
    actions: { gap: 12, marginTop: 24 },
  });
