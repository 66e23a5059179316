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
import { changeLine, mostItems, type ReviewForm, type ReviewLine, sumMismatch } from './receiptForm';
import type { ReceiptReview } from './useReceiptForm';

interface ReviewFieldsProps {
  form: ReviewForm;
  review: ReceiptReview;
  /** Stands beside the buttons: a receipt with many items is longer than the window. */
  notice: ReactNode;
}

/** What was read from a receipt, to be put right. */
export function ReviewFields({ form, review, notice }: ReviewFieldsProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  const { change, saving } = review;
  const mismatch = sumMismatch(form);

  const changeItem = useCallback(
    (key: string, news: Partial<ReviewLine> | null) =>
      change(({ lines }) => ({
        lines: news
          ? lines.map((line) => (line.key === key ? changeLine(line, news) : line))
          : lines.filter((line) => line.key !== key),
      })),
    [change],
  );
  const addItem = () =>
    change(({ lines }) => {
      const key = `new-${Date.now()}-${lines.length}`;
      return { lines: [...lines, { key, name: '', quantity: '1', unitPrice: '', total: '' }] };
    });
  return (
    <View style={styles.page}>
      <Surface style={styles.receipt}>
        <FieldLabel>{t('Cửa hàng')}</FieldLabel>
        <TandryTextInput
          accessibilityLabel={t('Tên cửa hàng')}
          placeholder={t('Tên cửa hàng')}
          value={form.merchant}
          onChangeText={(merchant) => change(() => ({ merchant }))}
          editable={!saving}
        />
        <FieldLabel>{t('Tổng hóa đơn')}</FieldLabel>
        <TandryTextInput
          money
          keyboardType="number-pad"
          accessibilityLabel={t('Tổng hóa đơn')}
          placeholder={t('Tổng tiền')}
          value={form.total}
          onChangeText={(total) => change(() => ({ total }))}
          editable={!saving}
        />
        <FieldLabel>{t('Ngày mua')}</FieldLabel>
        <ClearableDateField
          label={t('Ngày mua')}
          value={form.day}
          onChange={(day) => change(() => ({ day }))}
          disabled={saving}
        />
      </Surface>
      <Overline>{t('Sản phẩm')}</Overline>
      {form.lines.map((line, index) => (
        <ItemFields key={line.key} line={line} index={index + 1} editable={!saving} onChange={changeItem} />
      ))}
      <FigmaButton
        fullWidth
        variant="outline"
        size="medium"
        label={t('+ Thêm sản phẩm')}
        disabled={saving || form.lines.length >= mostItems}
        onPress={addItem}
      />
      {mismatch ? (
        <TandryText style={styles.warning}>
          {t(
            'Tổng các dòng là {{lineTotal}}, khác tổng hóa đơn {{receiptTotal}}. Có thể do thuế hoặc giảm giá.',
            {
              lineTotal: formatVnd(mismatch.lineTotal),
              receiptTotal: formatVnd(mismatch.receiptTotal),
            },
          )}
        </TandryText>
      ) : null}
      {notice}
      <FigmaButton fullWidth label={t('Lưu kết quả kiểm tra')} busy={saving} onPress={review.save} />
      <FigmaButton
        variant="text"
        size="medium"
        label={t('Hủy chỉnh sửa')}
        disabled={saving}
        onPress={review.cancel}
      />
    </View>
  );
}

interface ItemFieldsProps {
  line: ReviewLine;
  /** Counts from 1. */
  index: number;
  editable: boolean;
  /** Null takes the item away. */
  onChange: (key: string, change: Partial<ReviewLine> | null) => void;
}

const ItemFields = memo(function ItemFields({ line, index, editable, onChange }: ItemFieldsProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  const field = (name: Exclude<keyof ReviewLine, 'key'>, placeholder: string, label: string) => ({
    accessibilityLabel: t(label, { index }),
    placeholder: t(placeholder),
    value: line[name],
    onChangeText: (text: string) => onChange(line.key, { [name]: text }),
    editable,
  });
  return (
    <Surface style={styles.item}>
      <View style={styles.head}>
        <TandryText style={styles.caption}>{t('Sản phẩm {{index}}', { index })}</TandryText>
        <AccessiblePressable
          accessibilityLabel={t('Xóa sản phẩm {{index}}', { index })}
          disabled={!editable}
          onPress={() => onChange(line.key, null)}
          style={styles.remove}
        >
          <TandryText style={styles.removeLabel}>{t('Xóa')}</TandryText>
        </AccessiblePressable>
      </View>
      <TandryTextInput {...field('name', 'Tên sản phẩm', 'Tên sản phẩm {{index}}')} />
      <View style={styles.numbers}>
        <TandryTextInput
          {...field('quantity', 'Số lượng', 'Số lượng sản phẩm {{index}}')}
          keyboardType="decimal-pad"
          style={styles.number}
        />
        <Sign text="×" />
        <TandryTextInput
          {...field('unitPrice', 'Đơn giá', 'Đơn giá sản phẩm {{index}}')}
          money
          keyboardType="number-pad"
          style={styles.number}
        />
      </View>
      <View style={styles.numbers}>
        <Sign text="=" />
        <TandryTextInput
          {...field('total', 'Thành tiền', 'Thành tiền sản phẩm {{index}}')}
          money
          keyboardType="number-pad"
          style={styles.number}
        />
      </View>
    </Surface>
  );
});

/** Tells filled fields apart, whose placeholders are gone. */
function Sign({ text }: { text: string }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <TandryText aria-hidden style={styles.sign}>
      {text}
    </TandryText>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    page: { gap: 16 },
    // The first label keeps its distance by itself.
    receipt: { paddingTop: 2 },
    item: { gap: 10 },
    head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
    caption: { ...figmaType.captionStrong, color: colors.muted },
    remove: { height: 28, justifyContent: 'center', alignItems: 'flex-end' },
    removeLabel: { ...figmaType.button, color: colors.expense },
    numbers: { flexDirection: 'row', alignItems: 'center', gap: 10 },
    sign: { ...figmaType.bodyStrong, color: colors.muted },
    number: { flex: 1, minWidth: 1 },
    warning: {
      ...figmaType.bodySmall,
      padding: 12,
      borderRadius: figmaRadii.tile,
      backgroundColor: colors.warningSurface,
      color: colors.warning,
    },
  });
