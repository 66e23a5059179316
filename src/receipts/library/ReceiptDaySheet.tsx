/*
 * Shows what one calendar day contains and leads to the details. Bills come first, then each
 * receipt with its photo, then a button to scan another one. A receipt with a transaction opens
 * that transaction, and one without opens the receipt itself. Every link closes the sheet before
 * it navigates.
 */
import { type Href, useRouter } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { ActionSheet } from '@/src/design/ActionSheet';
import { PrimaryAction } from '@/src/design/actionButtons';
import { MenuRow } from '@/src/design/MenuRow';
import { routes } from '@/src/design/routes';
import type { Bill } from '@/src/ledger/records';
import { useAuth } from '@/src/session/useAuth';
import { ReceiptGalleryPhoto } from './ReceiptGalleryPhoto';
import type { ReceiptGalleryRow } from './receiptGallery';

/**
 * The day is worked out by the calendar from the bill's due time, so the calendar and the sheet
 * agree on it.
 */
export interface DueBill extends Bill {
  /** The day when the bill is due, as "YYYY-MM-DD". */
  day: string;
}

interface ReceiptDaySheetProps {
  /** The selected day, as "YYYY-MM-DD". Null if no day is selected. */
  date: string | null;
  visible: boolean;
  onClose: () => void;
  /**
   * Must already be limited to `date`, like `receipts`. The sheet shows everything it gets.
   */
  bills: DueBill[];
  receipts: ReceiptGalleryRow[];
}

/** Lists the due bills and the receipts of one day. */
export function ReceiptDaySheet({ date, visible, onClose, bills, receipts }: ReceiptDaySheetProps) {
  const { session, localMode } = useAuth();
  const router = useRouter();
  // Device-only mode has no owner, even if a session exists. The photo then looks for a picture on
  // the device.
  const owner = localMode ? undefined : session?.user.id;
  // Closing comes first, because the calendar stays below the new screen and would still show the
  // sheet when the user returns.
  const closeSheetAndOpen = (href: Href) => {
    onClose();
    router.push(href);
  };
  // Converting to numbers removes leading zeros: "2025-03-05" gives 3 and 5, so the title ends
  // with "5/3".
  const [, month, day] = (date ?? '').split('-').map(Number);
  return (
    <ActionSheet title={`Hóa đơn ngày ${day}/${month}`} visible={visible} onClose={onClose}>
      {bills.map(({ id, title }) => (
        <MenuRow
          key={id}
          icon="alert-circle-outline"
          title={title}
          description="Hóa đơn cần thanh toán"
          onPress={() => closeSheetAndOpen(routes.bill(id))}
        />
      ))}
      {receipts.map((receipt) => (
        <View key={receipt.id} style={styles.receipt}>
          <ReceiptGalleryPhoto owner={owner} entry={receipt} />
          <MenuRow
            icon="receipt-text-outline"
            title={receipt.title}
            description="Mở chi tiết hóa đơn"
            onPress={() =>
              closeSheetAndOpen(
                receipt.transactionId
                  ? routes.transaction(receipt.transactionId)
                  : routes.receipt(receipt.id),
              )
            }
          />
        </View>
      ))}
      <PrimaryAction label="Quét thêm hóa đơn" onPress={() => closeSheetAndOpen(routes.capture)} />
    </ActionSheet>
  );
}

const styles = StyleSheet.create({ receipt: { gap: 4 } });
