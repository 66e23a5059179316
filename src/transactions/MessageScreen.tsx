import { StyleSheet } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';

interface MessageScreenProps {
  message: string;
  actionLabel: string;
  onAction: () => void;
}

/** Shows only a message and a button, for a transaction that can't be shown or changed. */
export function MessageScreen({ message, actionLabel, onAction }: MessageScreenProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <SafeAreaView style={styles.screen}>
      <TandryText accessibilityRole="alert" style={styles.message}>
        {message}
      </TandryText>
      <FigmaButton variant="text" label={actionLabel} onPress={onAction} />
    </SafeAreaView>
  );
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
