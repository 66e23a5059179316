/*
 * Places the content of a sign-in screen in a scrollable column no wider than 480 and pushes an
 * optional footer to its end.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryScrollView } from '@/src/design/TandryScrollView';

/** Layout of a sign-in screen, with the footer at the bottom. */
export function AuthPage({ children, footer }: { children: ReactNode; footer?: ReactNode }) {
  const { styles } = useMobileStyles(makeStyles);
  // The column grows to fill the screen, and the spacer takes the height left over. When the
  // content is taller than the screen, the spacer shrinks to nothing and the footer scrolls with
  // the rest.
  return (
    <SafeAreaView style={styles.screen}>
      <TandryScrollView hasBottomNavigation={false} contentContainerStyle={styles.column}>
        {children}
        <View style={styles.spacer} />
        {footer ? <View style={styles.footer}>{footer}</View> : null}
      </TandryScrollView>
    </SafeAreaView>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    screen: { flex: 1, backgroundColor: colors.canvas },
    column: { flexGrow: 1, gap: 16, maxWidth: 480 },
    spacer: { flexGrow: 1 },
    footer: { alignItems: 'center', gap: 8 },
  });
