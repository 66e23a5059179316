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
  currencyCode: string | null;
  money: (amount: number) => string;
  startOpen: boolean;
  onChange: (item: ReceiptLineItem) => void;
  onRemove: () => void;
}

/** One item: a line to read, or a small form to correct it. Doubtful items start as forms. */
export function LineRow({ item, index, currencyCode, money, startOpen, onChange, onRemove }: LineRowProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const warning = warningAbout(item);
  const [open, setOpen] = useState(startOpen || warning !== null);
  const number = index + 1;
  // What a person has seen and changed is certain.
  const edit = (change: Partial<ReceiptLineItem>) => onChange({ ...item, ...change, confidence: 1 });

  if (!open) {
    return (
      <AccessiblePressable
        accessibilityLabel={`Sửa món ${number}: ${item.name || 'chưa có tên'}`}
        onPress={() => setOpen(true)}
        style={styles.closed}
      >
        <View style={styles.words}>
          <TandryText numberOfLines={2} style={item.name ? styles.name : styles.nameless}>
            {item.name || 'Chưa có tên món'}
          </TandryText>
          <TandryText style={styles.detail}>
            {`${writtenQuantity(item.quantity)} × ${money(item.unitPrice)}`}
          </TandryText>
        </View>
        <View style={styles.end}>
          <TandryText style={styles.total}>{money(item.total)}</TandryText>
          <AppIcon name="pencil-outline" size={16} color={colors.muted} />
        </View>
      </AccessiblePressable>
    );
  }

  const labelled = (label: string) => (currencyCode ? `${label} (${currencyCode})` : label);
  return (
    <View style={[styles.open, warning !== null && styles.doubtful]}>
      <View style={styles.head}>
        <TandryText style={styles.headText}>{`Món ${number}`}</TandryText>
        <AccessiblePressable
          accessibilityLabel={`Xoá món ${number}`}
          onPress={onRemove}
          style={styles.remove}
        >
          <AppIcon name="trash-can-outline" size={20} color={colors.danger} />
        </AccessiblePressable>
      </View>
      <TandryTextInput
        accessibilityLabel={`Tên món ${number}`}
        placeholder="Tên sản phẩm"
        multiline
        value={item.name}
        onChangeText={(name) => edit({ name })}
      />
      <View style={styles.numbers}>
        <NumberField
          label="SL"
          number={number}
          decimal
          value={item.quantity}
          onNumber={(quantity) => edit({ quantity })}
          style={styles.quantity}
        />
        <NumberField
          label={labelled('Đơn giá')}
          number={number}
          value={item.unitPrice}
          onNumber={(unitPrice) => edit({ unitPrice })}
          style={styles.price}
        />
      </View>
      <NumberField
        label={labelled('Thành tiền')}
        number={number}
        value={item.total}
        onNumber={(total) => edit({ total })}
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
        accessibilityLabel={`Xong món ${number}`}
        icon="check"
        variant="secondary"
        size="medium"
        onPress={() => setOpen(false)}
      />
    </View>
  );
}

function warningAbout(item: ReceiptLineItem): string | null {
  if (lineMismatch(item)) return 'Số lượng × đơn giá chưa khớp thành tiền. Hãy đối chiếu ảnh.';
  return item.confidence < 0.7 ? 'Món này chưa chắc chắn. Hãy đối chiếu ảnh.' : null;
}

const writtenQuantity = (quantity: number) => String(quantity).replace('.', ',');

interface NumberFieldProps {
  label: string;
  /** Of the item, for those who hear the label. */
  number: number;
  value: number;
  decimal?: boolean;
  /** Called for every text that is a number. */
  onNumber: (value: number) => void;
  style?: StyleProp<TextStyle>;
}

/** Keeps what is typed as it is; afterwards it shows the item's number again. */
function NumberField({ label, number, value, decimal = false, onNumber, style }: NumberFieldProps) {
  const { styles } = useMobileStyles(makeStyles);
  const [typed, setTyped] = useState<string | null>(null);
  return (
    <View style={[styles.field, style]}>
      <TandryText style={styles.label}>{label}</TandryText>
      <TandryTextInput
        accessibilityLabel={`${label} món ${number}`}
        keyboardType={decimal ? 'decimal-pad' : 'number-pad'}
        value={typed ?? (decimal ? writtenQuantity(value) : String(Math.round(value)))}
        onBlur={() => setTyped(null)}
        onChangeText={(text) => {
          setTyped(text);
          const read = parseLineNumber(text, decimal);
          if (read !== null) onNumber(read);
        }}
      />
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    closed: {
      flexDirection: 'row',
      flexWrap: 'wrap',
      alignItems: 'center',
      columnGap: 10,
      minHeight: 56,
      paddingVertical: 8,
    },
    words: { flexGrow: 1, flexShrink: 1, flexBasis: '45%' },
    name: { ...figmaType.bodyStrong, color: colors.text },
    nameless: { ...figmaType.bodyStrong, color: colors.muted },
    detail: { ...figmaType.bodySmall, color: colors.muted },
    end: { flexDirection: 'row', alignItems: 'center', gap: 10, marginLeft: 'auto' },
    total: { ...figmaType.amountRow, color: colors.text, fontVariant: ['tabular-nums'] },

    open: {
      gap: 12,
      marginVertical: 8,
      padding: 14,
      borderRadius: 16,
      borderWidth: 1,
      borderColor: colors.border,
      backgroundColor: colors.surface,
    },
    doubtful: { borderColor: colors.warning },
    head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
    headText: { ...figmaType.captionStrong, color: colors.muted },
    remove: { width: 36, height: 36, alignItems: 'center', justifyContent: 'center' },
    numbers: { flexDirection: 'row', gap: 10 },
    field: { gap: 4 },
    quantity: { width: 84 },
    price: { flex: 1 },
    label: { ...figmaType.bodySmall, color: colors.muted },
    warning: { flexDirection: 'row', alignItems: 'center', gap: 8 },
    warningText: { ...figmaType.bodySmall, flex: 1, color: colors.warning },
  });
