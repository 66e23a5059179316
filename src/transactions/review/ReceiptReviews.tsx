import { useFocusEffect, useRouter } from 'expo-router';
import { useCallback, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptSheet } from '@/src/design/ReceiptSheet';
import { routes } from '@/src/design/routes';
import { TandryText } from '@/src/design/TandryText';
import { TransactionRow } from '@/src/design/TransactionRow';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { formatVnd } from '@/src/ledger/money';
import type { CloudReceipt } from '@/src/session/apiReplies';
import { tandryApi } from '@/src/session/tandryApi';
import { useFigmaCopy } from '../transactionCopy';
import { selectReceiptReviews } from './reviewInbox';

interface ReceiptReviewsProps {
  accessToken: string;
  /** Called when the user wants to load the receipts again. */
  onRetry: () => void;
}

/** Lists the receipts that the user should check. */
export function ReceiptReviews({ accessToken, onRetry }: ReceiptReviewsProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  const getText = useFigmaCopy();
  const router = useRouter();
  const [receipts, setReceipts] = useState<CloudReceipt[] | 'loading' | 'failed'>('loading');

  // Reloads the list when the user returns to this screen.
  useFocusEffect(
    useCallback(() => {
      const abortController = new AbortController();
      const { signal } = abortController;
      setReceipts('loading');
      const receiptsRequest = tandryApi?.listReceipts(accessToken, signal);
      (receiptsRequest ?? Promise.reject()).then(
        (reply) => signal.aborted || setReceipts(selectReceiptReviews(reply.receipts)),
        () => signal.aborted || setReceipts('failed'),
      );
      return () => abortController.abort();
    }, [accessToken]),
  );

  if (receipts.length === 0) return null;
  return (
    <View style={styles.section}>
      <TandryText accessibilityRole="header" style={styles.title}>
        {getText('receiptsToCheck')}
      </TandryText>
      {receipts === 'loading' ? (
        <TandryText accessibilityLiveRegion="polite" style={styles.hint}>
          {t('Đang tải danh sách hóa đơn…')}
        </TandryText>
      ) : receipts === 'failed' ? (
        <AccessiblePressable
          accessibilityLabel={t('Thử tải lại hóa đơn cần kiểm tra')}
          onPress={onRetry}
          style={styles.retry}
        >
          <TandryText style={styles.failure}>
            {t('Chưa tải được trạng thái hóa đơn. Kết nối mạng rồi chạm để thử lại.')}
          </TandryText>
        </AccessiblePressable>
      ) : (
        receipts.map(({ id, merchant, detectedTotal }) => {
          const title = merchant?.trim() || t('Hóa đơn chưa rõ cửa hàng');
          const amount = detectedTotal === null ? t('Chưa có tổng tiền') : formatVnd(detectedTotal);
          return (
            <ReceiptSheet key={id} style={styles.sheet}>
              <TransactionRow
                hasLargeTile
                tile={<AppIcon name="receipt-text-outline" size={18} color={colors.text} />}
                tileColor={colors.pocketLilac}
                title={title}
                meta={t('Kiểm tra kết quả nhận diện hóa đơn')}
                amount={amount}
                label={t('{{title}}, hóa đơn cần kiểm tra, {{amount}}', { title, amount })}
                onPress={() => router.push(routes.receiptEdit(id))}
              />
            </ReceiptSheet>
          );
        })
      )}
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    section: { gap: 12 },
    title: { ...figmaType.titleSection, color: colors.text },
    hint: { ...figmaType.bodySmall, color: colors.muted },
    retry: { justifyContent: 'center' },
    failure: { ...figmaType.bodySmall, color: colors.expense },
    sheet: { padding: 16, paddingBottom: 20 },
  });
