import { StyleSheet } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { Switch } from '@/src/design/SwitchRow';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';

interface LabeledSwitchProps {
  label: string;
  isOn: boolean;
  onChange: (on: boolean) => void;
  disabled: boolean;
}

/** A switch with a label that can wrap to several lines. */
export function LabeledSwitch({ label, isOn, onChange, disabled }: LabeledSwitchProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <AccessiblePressable
      accessibilityRole="switch"
      accessibilityLabel={label}
      accessibilityState={{ checked: isOn }}
      disabled={disabled}
      onPress={() => onChange(!isOn)}
      style={styles.row}
    >
      <TandryText style={styles.label}>{label}</TandryText>
      <Switch isOn={isOn} />
    </AccessiblePressable>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    row: { flexDirection: 'row', alignItems: 'center', gap: 16, paddingVertical: 8 },
    label: { ...figmaType.bodyStrong, flex: 1, color: colors.text },
  });
