import { StyleSheet } from 'react-native';
import { AccessiblePressable, minimumTouchTarget } from '@/src/design/AccessiblePressable';
import { AppIcon } from '@/src/design/AppIcon';
import { useAppTheme } from '@/src/design/appearance';

interface EyeToggleProps {
  shown: boolean;
  /** Tells screen readers what the button does. */
  label: string;
  onPress: () => void;
}

export function EyeToggle({ shown, label, onPress }: EyeToggleProps) {
  const { colors } = useAppTheme();
  return (
    <AccessiblePressable accessibilityLabel={label} hitSlop={12} onPress={onPress} style={styles.eye}>
      <AppIcon name={shown ? 'eye-off-outline' : 'eye-outline'} size={22} color={colors.muted} />
    </AccessiblePressable>
  );
}

const styles = StyleSheet.create({
  eye: {
    width: minimumTouchTarget,
    height: minimumTouchTarget,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
