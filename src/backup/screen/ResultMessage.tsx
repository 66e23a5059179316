import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';

/** Shows whether the backup or restore has succeeded. */
export function ResultMessage({ result }: { result: { ok: boolean; text: string } | null }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View accessibilityLiveRegion="polite">
      {result ? (
        <TandryText style={[styles.message, result.ok && styles.success]}>{result.text}</TandryText>
      ) : null}
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    message: { ...figmaType.bodySmall, color: colors.danger },
    success: { color: colors.income, fontWeight: '700' },
  });
