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
import { ReceiptHeading, ReceiptNote, ReceiptRow } from './receiptComponents';

const statusLabels: Partial<Record<string, string>> = {
  review_required: 'Cần kiểm tra',
  processing: 'Đang xử lý',
};

/** Returns the date and time of the purchase, for example "05/03/2024 · 12:00". */
function formatPurchaseTime(purchasedAt: string | null): string | null {
  const day = purchaseDay(purchasedAt)?.split('-').reverse().join('/');
  if (!purchasedAt || !day) return null;
  return isDayOnly(purchasedAt)
    ? day
    : `${day} · ${formatDateInWords(new Date(purchasedAt), 'vi', undefined, 'time')}`;
}

interface ReceiptContentsProps {
  receipt: CloudReceipt;
  onOpenTransaction?: () => void;
}

/** Shows the shop, the items and the total, like a printed receipt. */
export function ReceiptContents({ receipt, onOpenTransaction }: ReceiptContentsProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  const { merchant, purchasedAt, status, lineItems, detectedTotal } = receipt;
  return (
    <ReceiptSheet style={styles.sheet}>
      <ReceiptHeading
        title={merchant ?? t('Hóa đơn')}
        subtitle={formatPurchaseTime(purchasedAt) ?? t('Chưa nhận diện ngày mua')}
      >
        {status === 'confirmed' ? null : (
          <Chip tone="warning" size="small" label={t(statusLabels[status] ?? 'Xử lý thất bại')} />
        )}
      </ReceiptHeading>
      <ReceiptDivider />
      {lineItems?.length ? (
        lineItems.map(({ id, name, quantity, total }) => (
          <ReceiptRow
            key={id}
            label={quantity === 1 ? name : `${name} × ${quantity}`}
            amount={formatVnd(total)}
          />
        ))
      ) : (
        <ReceiptNote>{t('Chưa nhận diện chi tiết từng sản phẩm.')}</ReceiptNote>
      )}
      <ReceiptDivider />
      <ReceiptRow
        isTotal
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
    sheet: { gap: 14, padding: 20, paddingBottom: 24 },
    link: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 4 },
    linkLabel: { ...figmaType.button, color: colors.link },
  });
