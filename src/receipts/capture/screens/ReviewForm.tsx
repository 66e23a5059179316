import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { useFitFontSize } from '@/src/design/fitFontSize';
import { formatMoneyInput } from '@/src/design/moneyInput';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptDivider, ReceiptSheet } from '@/src/design/ReceiptSheet';
import { TandryText } from '@/src/design/TandryText';
import { FlatField, TandryTextInput } from '@/src/design/TandryTextInput';
import { figmaType } from '@/src/design/tokens';
import { calendarReceiptDay } from '../../receiptDays';
import type { CaptureControls } from '../useReceiptCapture';
import { FramedPhoto } from './FramedPhoto';
import { ReceiptLineEditor } from './ReceiptLineEditor';

/** A form for correcting the values that were read from a receipt photo. */
export function ReviewForm({ captureControls }: { captureControls: CaptureControls }) {
  const { styles } = useMobileStyles(makeStyles);
  const { photoUri, review, editReview, chooseDay } = captureControls;
  const [isTitleFocused, setIsTitleFocused] = useState(false);
  const isForeignCurrency = review.currencyWarning !== null;
  const amountFontSize = useFitFontSize(formatMoneyInput(review.amount), figmaType.amountHero.fontSize, 44);
  return (
    <View style={styles.container}>
      <ReceiptSheet style={styles.sheet}>
        <Field label="Tên cửa hàng / nội dung" hasPhotoOnRight>
          <TandryTextInput
            borderless
            accessibilityLabel="Tên cửa hàng hoặc nội dung hóa đơn"
            placeholder="Ví dụ: Cà phê sáng"
            value={review.title}
            onChangeText={(title) => editReview({ title })}
            // Shows the start of a long name when the user isn't editing it.
            selection={isTitleFocused ? undefined : { start: 0, end: 0 }}
            onFocus={() => setIsTitleFocused(true)}
            onBlur={() => setIsTitleFocused(false)}
            style={styles.title}
          />
        </Field>
        <Field
          label={isForeignCurrency ? 'Số tiền đọc được (chưa xác nhận tiền tệ)' : 'Tổng tiền (VND)'}
          isUncertain={isForeignCurrency}
        >
          <FlatField>
            <TandryTextInput
              money
              borderless
              accessibilityLabel="Tổng tiền hóa đơn"
              placeholder="Ví dụ: 45000"
              keyboardType="number-pad"
              value={review.amount}
              onChangeText={(amount) => editReview({ amount })}
              style={[styles.amount, { fontSize: amountFontSize }]}
            />
          </FlatField>
        </Field>
        <ReceiptDivider />
        <Field
          label={review.hasDate ? 'Ngày hóa đơn' : 'Ngày hóa đơn (chưa đọc được trên ảnh — tạm điền hôm nay)'}
          isUncertain={!review.hasDate}
        >
          <TandryTextInput
            date
            accessibilityLabel="Ngày hóa đơn"
            value={calendarReceiptDay({ purchasedAt: review.occurredAt }) ?? ''}
            onChangeText={chooseDay}
            style={review.hasDate ? undefined : styles.uncertainDay}
          />
        </Field>
        <ReceiptDivider />
        <ReceiptLineEditor
          items={review.items}
          onChange={(items) => editReview({ items })}
          currencyCode={isForeignCurrency ? 'ngoại tệ' : null}
          receiptTotal={Number(review.amount.replace(/\D/g, '')) || null}
        />
      </ReceiptSheet>
      <View style={styles.photo}>
        <FramedPhoto uri={photoUri} size="small" label="Ảnh hóa đơn đang được kiểm tra" />
      </View>
    </View>
  );
}

interface FieldProps {
  label: string;
  isUncertain?: boolean;
  /** True if a photo is shown to the right of the field. */
  hasPhotoOnRight?: boolean;
  children: ReactNode;
}

function Field({ label, isUncertain = false, hasPhotoOnRight = false, children }: FieldProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={[styles.field, hasPhotoOnRight && styles.hasPhotoOnRight]}>
      <TandryText style={[styles.label, isUncertain && styles.isUncertain]}>{label}</TandryText>
      {children}
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    container: { marginTop: 12 },
    sheet: { gap: 16, padding: 20, paddingBottom: 28 },
    field: { gap: 4 },
    hasPhotoOnRight: { marginRight: 84 },
    label: { ...figmaType.bodySmall, color: colors.muted },
    isUncertain: { color: colors.warning },
    title: { ...figmaType.titleSection, minHeight: 40, paddingHorizontal: 0, paddingVertical: 4 },
    amount: figmaType.amountHero,
    uncertainDay: { backgroundColor: colors.warningSurface },
    photo: { position: 'absolute', top: -14, right: 10 },
  });
