import { memo, type ReactNode, useCallback } from 'react';
import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { useMobileStyles } from '@/src/design/appearance';
import { ClearableDateField } from '@/src/design/ClearableDateField';
import { FigmaButton } from '@/src/design/FigmaButton';
import { Overline } from '@/src/design/Overline';
import type { MobileColors } from '@/src/design/palettes';
import { FieldLabel, Surface } from '@/src/design/Surface';
import { TandryText } from '@/src/design/TandryText';
import { TandryTextInput } from '@/src/design/TandryTextInput';
import { figmaRadii, figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { formatVnd } from '@/src/ledger/money';
import {
  getTotalMismatch,
  maxReceiptItems,
  type ReceiptForm,
  type ReceiptFormItem,
  updateFormItem,
} from './receiptForm';
import type { ReceiptFormControls } from './useReceiptForm';

interface ReceiptFormFieldsProps {
  form: ReceiptForm;
  formControls: ReceiptFormControls;
  /** A message that is shown near the buttons. */
  notice: ReactNode;
}

/** The form for correcting a receipt. */
export function ReceiptFormFields({ form, formControls, notice }: ReceiptFormFieldsProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  const { changeForm, saving } = formControls;
  const totalMismatch = getTotalMismatch(form);

  const changeItem = useCallback(
    (key: string, changes: Partial<ReceiptFormItem> | null) =>
      changeForm(({ items }) => ({
        items: changes
          ? items.map((item) => (item.key === key ? updateFormItem(item, changes) : item))
          : items.filter((item) => item.key !== key),
      })),
    [changeForm],
  );
  const addItem = () =>
    changeForm(({ items }) => {
      const newItemKey = `new-${Date.now()}-${items.length}`;
      return { items: [...items, { key: newItemKey, name: '', quantity: '1', unitPrice: '', total: '' }] };
    });
  return (
    <View style={styles.page}>
      <Surface style={styles.receipt}>
        <FieldLabel>{t('Cửa hàng')}</FieldLabel>
        <TandryTextInput
          accessibilityLabel={t('Tên cửa hàng')}
          placeholder={t('Tên cửa hàng')}
          value={form.merchant}
          onChangeText={(merchant) => changeForm(() => ({ merchant }))}
          editable={!saving}
        />
        <FieldLabel>{t('Tổng hóa đơn')}</FieldLabel>
        <TandryTextInput
          money
          keyboardType="number-pad"
          accessibilityLabel={t('Tổng hóa đơn')}
          placeholder={t('Tổng tiền')}
          value={form.total}
          onChangeText={(total) => changeForm(() => ({ total }))}
          editable={!saving}
        />
        <FieldLabel>{t('Ngày mua')}</FieldLabel>
        <ClearableDateField
          label={t('Ngày mua')}
          value={form.day}
          onChange={(day) => changeForm(() => ({ day }))}
          disabled={saving}
        />
      </Surface>
      <Overline>{t('Sản phẩm')}</Overline>
      {form.items.map((item, index) => (
        <ItemFields key={item.key} item={item} index={index + 1} editable={!saving} onChange={changeItem} />
      ))}
      <FigmaButton
        fullWidth
        variant="outline"
        size="medium"
        label={t('+ Thêm sản phẩm')}
        disabled={saving || form.items.length >= maxReceiptItems}
        onPress={addItem}
      />
      {totalMismatch ? (
        <TandryText style={styles.warning}>
          {t(
            'Tổng các dòng là {{lineTotal}}, khác tổng hóa đơn {{receiptTotal}}. Có thể do thuế hoặc giảm giá.',
            {
              lineTotal: formatVnd(totalMismatch.lineTotal),
              receiptTotal: formatVnd(totalMismatch.receiptTotal),
            },
          )}
        </TandryText>
      ) : null}
      {notice}
      <FigmaButton fullWidth label={t('Lưu kết quả kiểm tra')} busy={saving} onPress={formControls.save} />
      <FigmaButton
        variant="text"
        size="medium"
        label={t('Hủy chỉnh sửa')}
        disabled={saving}
        onPress={formControls.cancel}
      />
    </View>
  );
}

interface ItemFieldsProps {
  item: ReceiptFormItem;
  /** The position of the item in the list, starting at 1. */
  index: number;
  editable: boolean;
  /** If `change` is null, the item is removed. */
  onChange: (key: string, change: Partial<ReceiptFormItem> | null) => void;
}

const ItemFields = memo(function ItemFields({ item, index, editable, onChange }: ItemFieldsProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  const getFieldProps = (
    name: Exclude<keyof ReceiptFormItem, 'key'>,
    placeholder: string,
    label: string,
  ) => ({
    accessibilityLabel: t(label, { index }),
    placeholder: t(placeholder),
    value: item[name],
    onChangeText: (text: string) => onChange(item.key, { [name]: text }),
    editable,
  });
  return (
    <Surface style={styles.item}>
      <View style={styles.header}>
        <TandryText style={styles.caption}>{t('Sản phẩm {{index}}', { index })}</TandryText>
        <AccessiblePressable
          accessibilityLabel={t('Xóa sản phẩm {{index}}', { index })}
          disabled={!editable}
          onPress={() => onChange(item.key, null)}
          style={styles.remove}
        >
          <TandryText style={styles.removeLabel}>{t('Xóa')}</TandryText>
        </AccessiblePressable>
      </View>
      <TandryTextInput {...getFieldProps('name', 'Tên sản phẩm', 'Tên sản phẩm {{index}}')} />
      <View style={styles.numbers}>
        <TandryTextInput
          {...getFieldProps('quantity', 'Số lượng', 'Số lượng sản phẩm {{index}}')}
          keyboardType="decimal-pad"
          style={styles.number}
        />
        <MathSymbol text="×" />
        <TandryTextInput
          {...getFieldProps('unitPrice', 'Đơn giá', 'Đơn giá sản phẩm {{index}}')}
          money
          keyboardType="number-pad"
          style={styles.number}
        />
      </View>
      <View style={styles.numbers}>
        <MathSymbol text="=" />
        <TandryTextInput
          {...getFieldProps('total', 'Thành tiền', 'Thành tiền sản phẩm {{index}}')}
          money
          keyboardType="number-pad"
          style={styles.number}
        />
      </View>
    </Surface>
  );
});

/** Shows "×" or "=" next to a field, so that the user understands the calculation. */
function MathSymbol({ text }: { text: string }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <TandryText aria-hidden style={styles.symbol}>
      {text}
    </TandryText>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    page: { gap: 16 },
    // The padding is small, because the first label has its own margin.
    receipt: { paddingTop: 2 },
    item: { gap: 10 },
    header: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
    caption: { ...figmaType.captionStrong, color: colors.muted },
    remove: { height: 28, justifyContent: 'center', alignItems: 'flex-end' },
    removeLabel: { ...figmaType.button, color: colors.expense },
    numbers: { flexDirection: 'row', alignItems: 'center', gap: 10 },
    symbol: { ...figmaType.bodyStrong, color: colors.muted },
    number: { flex: 1, minWidth: 1 },
    warning: {
      ...figmaType.bodySmall,
      padding: 12,
      borderRadius: figmaRadii.tile,
      backgroundColor: colors.warningSurface,
      color: colors.warning,
    },
  });
