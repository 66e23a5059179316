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

export interface DueBill extends Bill {
  /** "YYYY-MM-DD" on the phone's calendar. */
  day: string;
}

interface ReceiptDaySheetProps {
  /** "YYYY-MM-DD"; null before any day was chosen. */
  date: string | null;
  visible: boolean;
  onClose: () => void;
  bills: DueBill[];
  receipts: ReceiptGalleryRow[];
}

/** What is due on a day, and its receipts with their photos. */
export function ReceiptDaySheet({ date, visible, onClose, bills, receipts }: ReceiptDaySheetProps) {
  const { session, localMode } = useAuth();
  const router = useRouter();
  const owner = localMode ? undefined : session?.user.id;
  const go = (target: Href) => {
    onClose();
    router.push(target);
  };
  const [, month, day] = (date ?? '').split('-').map(Number);
  return (
    <ActionSheet title={`Hóa đơn ngày ${day}/${month}`} visible={visible} onClose={onClose}>
      {bills.map(({ id, title }) => (
        <MenuRow
          key={id}
          icon="alert-circle-outline"
          title={title}
          description="Hóa đơn cần thanh toán"
          onPress={() => go(routes.bill(id))}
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
              go(
                receipt.transactionId
                  ? routes.transaction(receipt.transactionId)
                  : routes.receipt(receipt.id),
              )
            }
          />
        </View>
      ))}
      <PrimaryAction label="Quét thêm hóa đơn" onPress={() => go(routes.capture)} />
    </ActionSheet>
  );
}

const styles = StyleSheet.create({ receipt: { gap: 4 } });
