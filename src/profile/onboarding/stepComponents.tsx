import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { TandryTextInput, type TandryTextInputProps } from '@/src/design/TandryTextInput';
import { figmaRadii, figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';

interface StepProps {
  title: string;
  description: string;
  children?: ReactNode;
}

export function Step({ title, description, children }: StepProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View>
      <TandryText accessibilityRole="header" style={styles.title}>
        {title}
      </TandryText>
      <TandryText style={styles.description}>{description}</TandryText>
      {children ? <View style={styles.body}>{children}</View> : null}
    </View>
  );
}

export const Field = ({ placeholder, accessibilityLabel, ...props }: TandryTextInputProps) => (
  <TandryTextInput
    placeholder={placeholder}
    accessibilityLabel={accessibilityLabel ?? placeholder}
    {...props}
  />
);

interface ChoicesProps<Value extends string> {
  values: readonly Value[];
  selected: Value;
  onSelect: (value: Value) => void;
}

export function Choices<Value extends string>({ values, selected, onSelect }: ChoicesProps<Value>) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  return (
    <View accessibilityRole="radiogroup" style={styles.choices}>
      {values.map((value) => {
        const isChecked = value === selected;
        return (
          <AccessiblePressable
            key={value}
            accessibilityRole="radio"
            accessibilityState={{ checked: isChecked }}
            onPress={() => onSelect(value)}
            style={[styles.choice, isChecked && styles.chosen]}
          >
            <TandryText style={isChecked ? styles.chosenLabel : styles.choiceLabel}>
              {t<string>(value)}
            </TandryText>
          </AccessiblePressable>
        );
      })}
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    title: { ...figmaType.display, color: colors.text },
    description: { ...figmaType.bodySmall, marginTop: 6, color: colors.muted },
    body: { gap: 8, marginTop: 24 },
    choices: { gap: 10 },
    choice: {
      minHeight: 56,
      justifyContent: 'center',
      paddingVertical: 10,
      paddingHorizontal: 18,
      borderWidth: 1.5,
      borderRadius: figmaRadii.receipt,
      borderColor: colors.border,
      backgroundColor: colors.paper,
    },
    chosen: { borderColor: colors.primary, backgroundColor: colors.selectedSurface },
    choiceLabel: { ...figmaType.bodyStrong, fontWeight: '600', color: colors.text },
    chosenLabel: { ...figmaType.bodyStrong, fontWeight: '800', color: colors.primary },
  });
