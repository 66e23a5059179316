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
import type { ReceiptCapture } from '../useReceiptCapture';
import { PhotoPrint } from './FramedPhoto';
import { ReceiptLineEditor } from './ReceiptLineEditor';

/** The reading as a receipt on which everything can be corrected, with the photo pinned to it. */
export function ReviewSheet({ capture }: { capture: ReceiptCapture }) {
  const { styles } = useMobileStyles(makeStyles);
  const { photo, review, edit, chooseDay } = capture;
  const [titleFocused, setTitleFocused] = useState(false);
  const isForeign = review.currencyWarning !== null;
  const fontSize = useFitFontSize(formatMoneyInput(review.amount), figmaType.amountHero.fontSize, 44);
  return (
    <View style={styles.place}>
      <ReceiptSheet style={styles.sheet}>
        <Field label="Tên cửa hàng / nội dung" besidePhoto>
          <TandryTextInput
            borderless
            accessibilityLabel="Tên cửa hàng hoặc nội dung hóa đơn"
            placeholder="Ví dụ: Cà phê sáng"
            value={review.title}
            onChangeText={(title) => edit({ title })}
            // A long name shows its beginning.
            selection={titleFocused ? undefined : { start: 0, end: 0 }}
            onFocus={() => setTitleFocused(true)}
            onBlur={() => setTitleFocused(false)}
            style={styles.title}
          />
        </Field>
        <Field
          label={isForeign ? 'Số tiền đọc được (chưa xác nhận tiền tệ)' : 'Tổng tiền (VND)'}
          doubtful={isForeign}
        >
          <FlatField>
            <TandryTextInput
              money
              borderless
              accessibilityLabel="Tổng tiền hóa đơn"
              placeholder="Ví dụ: 45000"
              keyboardType="number-pad"
              value={review.amount}
              onChangeText={(amount) => edit({ amount })}
              style={[styles.amount, { fontSize }]}
            />
          </FlatField>
        </Field>
        <ReceiptDivider />
        <Field
          label={review.hasDate ? 'Ngày hóa đơn' : 'Ngày hóa đơn (chưa đọc được trên ảnh — tạm điền hôm nay)'}
          doubtful={!review.hasDate}
        >
          <TandryTextInput
            date
            accessibilityLabel="Ngày hóa đơn"
            value={calendarReceiptDay({ purchasedAt: review.occurredAt }) ?? ''}
            onChangeText={chooseDay}
            style={review.hasDate ? undefined : styles.doubtfulDay}
          />
        </Field>
        <ReceiptDivider />
        <ReceiptLineEditor
          items={review.items}
          onChange={(items) => edit({ items })}
          currencyCode={isForeign ? 'ngoại tệ' : null}
          receiptTotal={Number(review.amount.replace(/\D/g, '')) || null}
        />
      </ReceiptSheet>
      <View style={styles.photo}>
        <PhotoPrint uri={photo} size="small" label="Ảnh hóa đơn đang được kiểm tra" />
      </View>
    </View>
  );
}

interface FieldProps {
  label: string;
  doubtful?: boolean;
  /** Leaves room for the photo at the right. */
  besidePhoto?: boolean;
  children: ReactNode;
}

function Field({ label, doubtful = false, besidePhoto = false, children }: FieldProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={[styles.field, besidePhoto && styles.besidePhoto]}>
      <TandryText style={[styles.label, doubtful && styles.doubtful]}>{label}</TandryText>
      {children}
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    place: { marginTop: 12 },
    sheet: { gap: 16, padding: 20, paddingBottom: 28 },
    field: { gap: 4 },
    besidePhoto: { marginRight: 84 },
    label: { ...figmaType.bodySmall, color: colors.muted },
    doubtful: { color: colors.warning },
    title: { ...figmaType.titleSection, minHeight: 40, paddingHorizontal: 0, paddingVertical: 4 },
    amount: figmaType.amountHero,
    doubtfulDay: { backgroundColor: colors.warningSurface },
    photo: { position: 'absolute', top: -14, right: 10 },
  });
