import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { ChoiceChip } from '@/src/design/ChoiceChip';
import { FieldLabel } from '@/src/design/Surface';

interface ChoiceFieldProps<Id extends string> {
  label: string;
  options: readonly { id: Id; name: string }[];
  selectedId: string | null;
  onChoose: (id: Id) => void;
  disabled?: boolean;
  /** Shown between the label and the options. */
  children?: ReactNode;
}

/** A form field in which the user selects one option. */
export function ChoiceField<Id extends string>({
  label,
  options,
  selectedId,
  onChoose,
  disabled,
  children,
}: ChoiceFieldProps<Id>) {
  return (
    <>
      <FieldLabel>{label}</FieldLabel>
      {children}
      <View accessibilityRole="radiogroup" accessibilityLabel={label} style={styles.chips}>
        {options.map(({ id, name }) => (
          <ChoiceChip
            key={id}
            label={name}
            checked={id === selectedId}
            disabled={disabled}
            onPress={() => onChoose(id)}
          />
        ))}
      </View>
    </>
  );
}

const styles = StyleSheet.create({ chips: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 8 } });
