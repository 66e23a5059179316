import type { ReactNode } from 'react';
import { ActivityIndicator, StyleSheet } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';

/* What a screen shows in place of its form. */

export function LoadingScreen({ label }: { label: string }) {
  const { colors } = useMobileStyles(makeStyles);
  return (
    <Centred>
      <ActivityIndicator color={colors.primary} accessibilityLabel={label} />
    </Centred>
  );
}

interface MessageScreenProps {
  message: string;
  /** The way on. */
  action: string;
  onAction: () => void;
}

export function MessageScreen({ message, action, onAction }: MessageScreenProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <Centred>
      <TandryText accessibilityRole="alert" style={styles.message}>
        {message}
      </TandryText>
      <FigmaButton variant="text" label={action} onPress={onAction} />
    </Centred>
  );
}

function Centred({ children }: { children: ReactNode }) {
  const { styles } = useMobileStyles(makeStyles);
  return <SafeAreaView style={styles.screen}>{children}</SafeAreaView>;
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    screen: {
      flex: 1,
      alignItems: 'center',
      justifyContent: 'center',
      gap: 8,
      paddingHorizontal: 32,
      backgroundColor: colors.canvas,
    },
    message: { ...figmaType.bodyStrong, color: colors.danger, textAlign: 'center' },
  });
