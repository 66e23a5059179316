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
import { ReceiptPaper } from './ReceiptContents';
import { PinnedReceipt } from './ReceiptPhotoWithViewer';
import { certaintyText, RecognizedText } from './RecognizedTextSheet';

interface ReceiptViewProps {
  receipt: CloudReceipt;
  photo: ReceiptPhoto;
  toolsOpen: boolean;
  onCloseTools: () => void;
  onReview: () => void;
  /** Tells what went wrong; null when all is well again. */
  onMessage: (message: string | null) => void;
  /** Stands beside the buttons. */
  notice: ReactNode;
}

/** A receipt with its photo, to look at and to take along. */
export function ReceiptView({
  receipt,
  photo,
  toolsOpen,
  onCloseTools,
  onReview,
  onMessage,
  notice,
}: ReceiptViewProps) {
  const { t } = useTranslation('common');
  const router = useRouter();
  const [textOpen, setTextOpen] = useState(false);
  const { busy, run } = useSingleAction();
  const { merchant, rawText, transactionId, lineItems } = receipt;

  const openTransaction = transactionId ? () => router.push(routes.transaction(transactionId)) : undefined;
  const tool = (use: () => void) => () => {
    onCloseTools();
    use();
  };
  const share = (purpose: string) =>
    run('share', async () => {
      if (!photo.uri) return;
      onMessage(null);
      await shareReceiptPhoto(photo.uri, merchant ?? 'hoa-don', t(purpose)).catch(() =>
        onMessage('Chưa lưu được ảnh. Hãy thử lại.'),
      );
    });
  return (
    <View style={styles.page}>
      {toolsOpen ? (
        <Surface>
          <MenuRow
            icon="pencil-outline"
            title={t('Kiểm tra và chỉnh sửa')}
            // A correction replaces all items: they must be there first.
            disabled={!lineItems}
            onPress={tool(onReview)}
          />
          {rawText ? (
            <MenuRow
              icon="text-box-search-outline"
              title={t('Văn bản OCR đã đọc')}
              onPress={tool(() => setTextOpen(true))}
            />
          ) : null}
          {openTransaction ? (
            <MenuRow icon="swap-horizontal" title={t('Mở giao dịch')} onPress={tool(openTransaction)} />
          ) : null}
        </Surface>
      ) : null}
      <PinnedReceipt receipt={receipt} photo={photo} />
      <ReceiptPaper receipt={receipt} onOpenTransaction={openTransaction} />
      {notice}
      <View style={styles.buttons}>
        {['Chia sẻ', 'Lưu vào máy'].map((label, index) => (
          <FigmaButton
            key={label}
            variant="outline"
            label={t(label)}
            disabled={!photo.uri || busy !== null}
            onPress={() => share(index === 0 ? 'Chia sẻ ảnh hoá đơn' : 'Lưu ảnh hoá đơn')}
            style={styles.button}
          />
        ))}
      </View>
      <RecognizedText
        text={rawText}
        source={t('OCR: {{provider}} · Độ tin cậy: {{confidence}}', {
          provider: receipt.ocrProvider ?? '—',
          confidence: certaintyText(receipt.confidence),
        })}
        visible={textOpen}
        onClose={() => setTextOpen(false)}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { gap: 20 },
  buttons: { flexDirection: 'row', gap: 12 },
  button: { flex: 1 },
});
