import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptDivider } from '@/src/design/ReceiptSheet';
import { TandryText } from '@/src/design/TandryText';
import { TandryTextInput } from '@/src/design/TandryTextInput';
import { figmaType, paperControl } from '@/src/design/tokens';
import { IconTile } from '../flowKit';
import type { CategoryPickerOption } from '../pickerSheets';
import { useFigmaCopy, useTransactionCopy } from '../transactionCopy';

interface PartRowProps {
  category: CategoryPickerOption;
  /** Bare digits. */
  amount: string;
  onChange: (amount: string) => void;
  onRemove: () => void;
  disabled: boolean;
}

/** One category and its share. */
export function PartRow({ category, amount, onChange, onRemove, disabled }: PartRowProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const copy = useFigmaCopy();
  const { tx } = useTransactionCopy();
  const { name, icon, tint } = category;
  return (
    <>
      <View style={styles.row}>
        <IconTile icon={icon} color={tint} />
        <View style={styles.words}>
          <TandryText style={styles.label}>{copy('categoryLabel')}</TandryText>
          <TandryText numberOfLines={1} style={styles.name}>
            {name}
          </TandryText>
        </View>
        <TandryTextInput
          money
          borderless
          keyboardType="number-pad"
          placeholder="0"
          value={amount}
          onChangeText={onChange}
          accessibilityLabel={tx('splitAmount', { category: name })}
          style={styles.amount}
        />
        <AccessiblePressable
          disabled={disabled}
          accessibilityLabel={`${copy('removePart')}: ${name}`}
          onPress={onRemove}
          style={styles.remove}
        >
          <AppIcon name="close" size={18} color={colors.muted} />
        </AccessiblePressable>
      </View>
      <ReceiptDivider />
    </>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: paperControl.rowHeight },
    words: { flex: 1, minWidth: 1 },
    label: { ...figmaType.bodySmall, color: colors.muted },
    name: { ...figmaType.bodyStrong, color: colors.text },
    amount: { ...figmaType.amountRow, width: 136, paddingHorizontal: 0, textAlign: 'right' },
    remove: { width: 32, alignItems: 'center', justifyContent: 'center' },
  });
