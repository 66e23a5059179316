import { useRouter } from 'expo-router';
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { FigmaButton } from '@/src/design/FigmaButton';
import { MenuRow } from '@/src/design/MenuRow';
import { routes } from '@/src/design/routes';
import { Surface } from '@/src/design/Surface';
import { useSingleAction } from '@/src/design/useSingleAction';
import { useTranslation } from '@/src/i18n/translator';
import type { CloudReceipt } from '@/src/session/apiReplies';
import { shareReceiptPhoto } from '../library/shareReceiptPhoto';
import type { ReceiptPhoto } from '../library/useReceiptPhoto';
import { ReceiptContents } from './ReceiptContents';
import { ReceiptPhotoWithViewer } from './ReceiptPhotoWithViewer';
import { formatConfidence, RecognizedTextSheet } from './RecognizedTextSheet';

interface ReceiptViewProps {
  receipt: CloudReceipt;
  photo: ReceiptPhoto;
  isMenuOpen: boolean;
  onCloseMenu: () => void;
  onEdit: () => void;
  /** Called to show an error message. Null removes the message. */
  onMessage: (message: string | null) => void;
  /** A message that is shown above the buttons. */
  notice: ReactNode;
}

/** Shows a receipt and its photo, with buttons to share or save the photo. */
export function ReceiptView({
  receipt,
  photo,
  isMenuOpen,
  onCloseMenu,
  onEdit,
  onMessage,
  notice,
}: ReceiptViewProps) {
  const { t } = useTranslation('common');
  const router = useRouter();
  const [isTextOpen, setIsTextOpen] = useState(false);
  const { busy, run } = useSingleAction();
  const { merchant, rawText, transactionId, lineItems } = receipt;

  const openTransaction = transactionId ? () => router.push(routes.transaction(transactionId)) : undefined;
  const closeMenuAndRun = (action: () => void) => () => {
    onCloseMenu();
    action();
  };
  const sharePhoto = (purpose: string) =>
    run('share', async () => {
      if (!photo.uri) return;
      onMessage(null);
      await shareReceiptPhoto(photo.uri, merchant ?? 'hoa-don', t(purpose)).catch(() =>
        onMessage('Chưa lưu được ảnh. Hãy thử lại.'),
      );
    });
  return (
    <View style={styles.page}>
      {isMenuOpen ? (
        <Surface>
          <MenuRow
            icon="pencil-outline"
            title={t('Kiểm tra và chỉnh sửa')}
            // The receipt can only be edited after its items are loaded.
            disabled={!lineItems}
            onPress={closeMenuAndRun(onEdit)}
          />
          {rawText ? (
            <MenuRow
              icon="text-box-search-outline"
              title={t('Văn bản OCR đã đọc')}
              onPress={closeMenuAndRun(() => setIsTextOpen(true))}
            />
          ) : null}
          {openTransaction ? (
            <MenuRow
              icon="swap-horizontal"
              title={t('Mở giao dịch')}
              onPress={closeMenuAndRun(openTransaction)}
            />
          ) : null}
        </Surface>
      ) : null}
      <ReceiptPhotoWithViewer receipt={receipt} photo={photo} />
      <ReceiptContents receipt={receipt} onOpenTransaction={openTransaction} />
      {notice}
      <View style={styles.buttons}>
        {['Chia sẻ', 'Lưu vào máy'].map((label, index) => (
          <FigmaButton
            key={label}
            variant="outline"
            label={t(label)}
            disabled={!photo.uri || busy !== null}
            onPress={() => sharePhoto(index === 0 ? 'Chia sẻ ảnh hoá đơn' : 'Lưu ảnh hoá đơn')}
            style={styles.button}
          />
        ))}
      </View>
      <RecognizedTextSheet
        text={rawText}
        recognizerInfo={t('OCR: {{provider}} · Độ tin cậy: {{confidence}}', {
          provider: receipt.ocrProvider ?? '—',
          confidence: formatConfidence(receipt.confidence),
        })}
        visible={isTextOpen}
        onClose={() => setIsTextOpen(false)}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { gap: 20 },
  buttons: { flexDirection: 'row', gap: 12 },
  button: { flex: 1 },
});
