import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryScrollView } from '@/src/design/TandryScrollView';

/** The frame of a sign-in screen. On a short page the footer lies at the bottom, on a long one below the rest. */
export function AuthPage({ children, footer }: { children: ReactNode; footer?: ReactNode }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <SafeAreaView style={styles.frame}>
      <TandryScrollView dock={false} contentContainerStyle={styles.column}>
        {children}
        <View style={styles.spacer} />
        {footer ? <View style={styles.footer}>{footer}</View> : null}
      </TandryScrollView>
    </SafeAreaView>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    frame: { flex: 1, backgroundColor: colors.canvas },
    column: { flexGrow: 1, gap: 16, maxWidth: 480 },
    spacer: { flexGrow: 1 },
    footer: { alignItems: 'center', gap: 8 },
  });
