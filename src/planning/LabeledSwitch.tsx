import { StyleSheet } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { Switch } from '@/src/design/SwitchRow';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';

interface LabelledSwitchProps {
  label: string;
  on: boolean;
  onChange: (on: boolean) => void;
  disabled: boolean;
}

/** A switch inside a form, for a label of any length. */
export function LabelledSwitch({ label, on, onChange, disabled }: LabelledSwitchProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <AccessiblePressable
      accessibilityRole="switch"
      accessibilityLabel={label}
      accessibilityState={{ checked: on }}
      disabled={disabled}
      onPress={() => onChange(!on)}
      style={styles.choice}
    >
      <TandryText style={styles.label}>{label}</TandryText>
      <Switch on={on} />
    </AccessiblePressable>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    choice: { flexDirection: 'row', alignItems: 'center', gap: 16, paddingVertical: 8 },
    label: { ...figmaType.bodyStrong, flex: 1, color: colors.text },
  });
