/*
 * Shows a receipt item as a compact row that opens into an edit form. The parent owns the item:
 * each edit sends a full copy through onChange, and the new values appear when the parent passes
 * them back. The row itself keeps only whether it is open, and each number field keeps the text
 * being typed. Warnings are worked out from the item on every render, so they change as the user
 * types.
 */
import { useState } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { TandryTextInput } from '@/src/design/TandryTextInput';
import { figmaType } from '@/src/design/tokens';
import type { ReceiptLineItem } from '../../parser/receiptTypes';
import { lineMismatch } from '../receiptReview';
import { parseLineNumber } from './parseLineNumber';

interface LineRowProps {
  item: ReceiptLineItem;
  index: number;
  /**
   * Null leaves the currency out of the price labels.
   */
  currencyCode: string | null;
  money: (amount: number) => string;
  startOpen: boolean;
  /**
   * Gets the whole item with the change merged in. Editing the quantity or unit price doesn't
   * recalculate the total, so a mismatch remains until the user corrects a number.
   */
  onChange: (item: ReceiptLineItem) => void;
  onRemove: () => void;
}

/** One item of a receipt. The user can tap it to edit it. */
export function LineRow({ item, index, currencyCode, money, startOpen, onChange, onRemove }: LineRowProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const warning = getItemWarning(item);
  // These values count only on the first render. An item with a warning starts open, but the form
  // doesn't close by itself when the warning disappears, so the user isn't interrupted while
  // typing.
  const [isOpen, setIsOpen] = useState(startOpen || warning !== null);
  const itemNumber = index + 1;
  // Sets the confidence to 1, because the user has checked the item.
  const editItem = (change: Partial<ReceiptLineItem>) => onChange({ ...item, ...change, confidence: 1 });

  // The closed row is one large button. Its label uses the item's name, or a fixed text if the
  // name is empty.
  if (!isOpen) {
    return (
      <AccessiblePressable
        accessibilityLabel={`Sửa món ${itemNumber}: ${item.name || 'chưa có tên'}`}
        onPress={() => setIsOpen(true)}
        style={styles.collapsed}
      >
        <View style={styles.texts}>
          <TandryText numberOfLines={2} style={item.name ? styles.name : styles.missingName}>
            {item.name || 'Chưa có tên món'}
          </TandryText>
          <TandryText style={styles.detail}>
            {`${formatQuantity(item.quantity)} × ${money(item.unitPrice)}`}
          </TandryText>
        </View>
        <View style={styles.amountAndIcon}>
          <TandryText style={styles.total}>{money(item.total)}</TandryText>
          <AppIcon name="pencil-outline" size={16} color={colors.muted} />
        </View>
      </AccessiblePressable>
    );
  }

  // With "VND", the label "Đơn giá" becomes "Đơn giá (VND)". NumberField also uses this label for
  // screen readers.
  const addCurrencyCode = (label: string) => (currencyCode ? `${label} (${currencyCode})` : label);
  // The uncertain style comes after expanded, so its border color wins. Without a warning the
  // entry is false, which React Native ignores.
  return (
    <View style={[styles.expanded, warning !== null && styles.uncertain]}>
      <View style={styles.header}>
        <TandryText style={styles.headerText}>{`Món ${itemNumber}`}</TandryText>
        <AccessiblePressable
          accessibilityLabel={`Xoá món ${itemNumber}`}
          onPress={onRemove}
          style={styles.remove}
        >
          <AppIcon name="trash-can-outline" size={20} color={colors.danger} />
        </AccessiblePressable>
      </View>
      <TandryTextInput
        accessibilityLabel={`Tên món ${itemNumber}`}
        placeholder="Tên sản phẩm"
        multiline
        value={item.name}
        onChangeText={(name) => editItem({ name })}
      />
      <View style={styles.numbers}>
        <NumberField
          label="SL"
          itemNumber={itemNumber}
          decimal
          value={item.quantity}
          onChangeNumber={(quantity) => editItem({ quantity })}
          style={styles.quantity}
        />
        <NumberField
          label={addCurrencyCode('Đơn giá')}
          itemNumber={itemNumber}
          value={item.unitPrice}
          onChangeNumber={(unitPrice) => editItem({ unitPrice })}
          style={styles.price}
        />
      </View>
      <NumberField
        label={addCurrencyCode('Thành tiền')}
        itemNumber={itemNumber}
        value={item.total}
        onChangeNumber={(total) => editItem({ total })}
      />
      {warning ? (
        <View style={styles.warning}>
          <AppIcon name="alert-circle-outline" size={18} color={colors.warning} />
          <TandryText accessibilityRole="alert" style={styles.warningText}>
            {warning}
          </TandryText>
        </View>
      ) : null}
      <FigmaButton
        label="Xong"
        accessibilityLabel={`Xong món ${itemNumber}`}
        icon="check"
        variant="secondary"
        size="medium"
        onPress={() => setIsOpen(false)}
      />
    </View>
  );
}

/**
 * A mismatch is reported before low confidence. Any edit sets the confidence to 1, which removes
 * the second warning, but the first stays until the numbers agree. A confidence of exactly 0.7
 * gives no warning, while 0.69 does.
 */
function getItemWarning(item: ReceiptLineItem): string | null {
  if (lineMismatch(item)) return 'Số lượng × đơn giá chưa khớp thành tiền. Hãy đối chiếu ảnh.';
  return item.confidence < 0.7 ? 'Món này chưa chắc chắn. Hãy đối chiếu ảnh.' : null;
}

/**
 * Uses a decimal comma: 4.32 becomes "4,32" and 2 stays "2".
 */
const formatQuantity = (quantity: number) => String(quantity).replace('.', ',');

interface NumberFieldProps {
  label: string;
  /** Tells screen readers which item the field belongs to. */
  itemNumber: number;
  value: number;
  /**
   * Shows decimals and a keyboard with a decimal key. Without it the value is rounded for display
   * only: 13888.89 appears as 13889, but the item keeps 13888.89 until the user types a number.
   */
  decimal?: boolean;
  /** Called when the user types a valid number. */
  onChangeNumber: (value: number) => void;
  style?: StyleProp<TextStyle>;
}

/** A text field for a number. The number is formatted when the user leaves the field. */
function NumberField({ label, itemNumber, value, decimal = false, onChangeNumber, style }: NumberFieldProps) {
  const { styles } = useMobileStyles(makeStyles);
  // Null means that the field shows the formatted value. While the user types, the raw text is
  // shown instead, so formatting can't change it under the cursor.
  const [typedText, setTypedText] = useState<string | null>(null);
  return (
    <View style={[styles.field, style]}>
      <TandryText style={styles.label}>{label}</TandryText>
      <TandryTextInput
        accessibilityLabel={`${label} món ${itemNumber}`}
        keyboardType={decimal ? 'decimal-pad' : 'number-pad'}
        value={typedText ?? (decimal ? formatQuantity(value) : String(Math.round(value)))}
        onBlur={() => setTypedText(null)}
        onChangeText={(text) => {
          // The text is kept even if it isn't a valid number, so the user can pass through
          // unfinished input. The item then keeps its last valid number, which the field shows
          // again when the user leaves it.
          setTypedText(text);
          const parsedNumber = parseLineNumber(text, decimal);
          if (parsedNumber !== null) onChangeNumber(parsedNumber);
        }}
      />
    </View>
  );
}

/**
 * LineRow and NumberField share these styles. In the row of numbers, the quantity has a fixed
 * width of 84 and the unit price fills the rest.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    collapsed: {
      flexDirection: 'row',
      flexWrap: 'wrap',
      alignItems: 'center',
      columnGap: 10,
      minHeight: 56,
      paddingVertical: 8,
    },
    texts: { flexGrow: 1, flexShrink: 1, flexBasis: '45%' },
    name: { ...figmaType.bodyStrong, color: colors.text },
    missingName: { ...figmaType.bodyStrong, color: colors.muted },
    detail: { ...figmaType.bodySmall, color: colors.muted },
    amountAndIcon: { flexDirection: 'row', alignItems: 'center', gap: 10, marginLeft: 'auto' },
    total: { ...figmaType.amountRow, color: colors.text, fontVariant: ['tabular-nums'] },

    expanded: {
      gap: 12,
      marginVertical: 8,
      padding: 14,
      borderRadius: 16,
      borderWidth: 1,
      borderColor: colors.border,
      backgroundColor: colors.surface,
    },
    uncertain: { borderColor: colors.warning },
    header: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
    headerText: { ...figmaType.captionStrong, color: colors.muted },
    remove: { width: 36, height: 36, alignItems: 'center', justifyContent: 'center' },
    numbers: { flexDirection: 'row', gap: 10 },
    field: { gap: 4 },
    quantity: { width: 84 },
    price: { flex: 1 },
    label: { ...figmaType.bodySmall, color: colors.muted },
    warning: { flexDirection: 'row', alignItems: 'center', gap: 8 },
    warningText: { ...figmaType.bodySmall, flex: 1, color: colors.warning },
  });
