import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';

/** What came of it, also for whoever listens. */
export function OutcomeLine({ outcome }: { outcome: { ok: boolean; text: string } | null }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View accessibilityLiveRegion="polite">
      {outcome ? (
        <TandryText style={[styles.line, outcome.ok && styles.done]}>{outcome.text}</TandryText>
      ) : null}
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    line: { ...figmaType.bodySmall, color: colors.danger },
    done: { color: colors.income, fontWeight: '700' },
  });
