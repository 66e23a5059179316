import { StyleSheet } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { Chip } from '@/src/design/Chip';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptDivider, ReceiptSheet } from '@/src/design/ReceiptSheet';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { formatDateInWords } from '@/src/i18n/formatDateInWords';
import { useTranslation } from '@/src/i18n/translator';
import { formatVnd } from '@/src/ledger/money';
import type { CloudReceipt } from '@/src/session/apiReplies';
import { isDayOnly, purchaseDay } from '../receiptDays';
import { PaperHeading, PaperLine, PaperNote } from './receiptComponents';

const troubles: Partial<Record<string, string>> = {
  review_required: 'Cần kiểm tra',
  processing: 'Đang xử lý',
};

/** "05/03/2024 · 12:00" on the phone's own clock, without a time where only the day is known; null when it can't be read. */
function purchaseTime(purchasedAt: string | null): string | null {
  const day = purchaseDay(purchasedAt)?.split('-').reverse().join('/');
  if (!purchasedAt || !day) return null;
  return isDayOnly(purchasedAt)
    ? day
    : `${day} · ${formatDateInWords(new Date(purchasedAt), 'vi', undefined, 'time')}`;
}

interface ReceiptPaperProps {
  receipt: CloudReceipt;
  onOpenTransaction?: () => void;
}

/** The receipt as it was read from its photo. */
export function ReceiptPaper({ receipt, onOpenTransaction }: ReceiptPaperProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  const { merchant, purchasedAt, status, lineItems, detectedTotal } = receipt;
  return (
    <ReceiptSheet style={styles.paper}>
      <PaperHeading
        title={merchant ?? t('Hóa đơn')}
        meta={purchaseTime(purchasedAt) ?? t('Chưa nhận diện ngày mua')}
      >
        {status === 'confirmed' ? null : (
          <Chip tone="warning" size="small" label={t(troubles[status] ?? 'Xử lý thất bại')} />
        )}
      </PaperHeading>
      <ReceiptDivider />
      {lineItems?.length ? (
        lineItems.map(({ id, name, quantity, total }) => (
          <PaperLine
            key={id}
            label={quantity === 1 ? name : `${name} × ${quantity}`}
            amount={formatVnd(total)}
          />
        ))
      ) : (
        <PaperNote>{t('Chưa nhận diện chi tiết từng sản phẩm.')}</PaperNote>
      )}
      <ReceiptDivider />
      <PaperLine
        total
        label={t('Tổng cộng')}
        amount={detectedTotal === null ? t('Chưa có tổng tiền') : formatVnd(detectedTotal)}
      />
      {onOpenTransaction ? (
        <AccessiblePressable onPress={onOpenTransaction} style={styles.link}>
          <TandryText style={styles.linkLabel}>{t('Mở giao dịch')}</TandryText>
          <AppIcon name="chevron-right" size={18} color={colors.link} />
        </AccessiblePressable>
      ) : null}
    </ReceiptSheet>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    paper: { gap: 14, padding: 20, paddingBottom: 24 },
    link: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 4 },
    linkLabel: { ...figmaType.button, color: colors.link },
  });
