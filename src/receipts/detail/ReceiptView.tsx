import { useRouter } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { FigmaButton } from '@/src/design/FigmaButton';
import { MenuRow } from '@/src/design/MenuRow';
import { routes } from '@/src/design/routes';
import { Surface } from '@/src/design/Surface';
import { useSingleAction } from '@/src/design/useSingleAction';
import { useTranslation } from '@/src/i18n/translator';
import type { CloudReceipt } from '../library/cloudReceipt';
import { ReceiptImageViewer } from '../library/ReceiptImageViewer';
import { shareReceiptPhoto } from '../library/shareableReceipt';
import { useReceiptPhoto } from '../library/useReceiptPhoto';
import { PinnedPhoto } from './PinnedPhoto';
import { ReceiptPaper } from './ReceiptPaper';
import { certaintyText, RecognizedText } from './RecognizedText';

interface ReceiptViewProps {
  receipt: CloudReceipt;
  owner: string;
  toolsOpen: boolean;
  onCloseTools: () => void;
  onReview: () => void;
  /** Tells what went wrong; null when all is well again. */
  onMessage: (message: string | null) => void;
}

/** A receipt with its photo, to look at and to take along. */
export function ReceiptView({
  receipt,
  owner,
  toolsOpen,
  onCloseTools,
  onReview,
  onMessage,
}: ReceiptViewProps) {
  const { t } = useTranslation('common');
  const router = useRouter();
  const photo = useReceiptPhoto({ owner, path: receipt.storagePath });
  const [open, setOpen] = useState<'photo' | 'text' | null>(null);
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
              onPress={tool(() => setOpen('text'))}
            />
          ) : null}
          {openTransaction ? (
            <MenuRow icon="swap-horizontal" title={t('Mở giao dịch')} onPress={tool(openTransaction)} />
          ) : null}
        </Surface>
      ) : null}
      <PinnedPhoto
        photo={photo}
        loadingLabel={t('Đang tải ảnh hoá đơn')}
        errorLabel={t('Không tải được ảnh xem trước.')}
        emptyLabel={t('Không tải được ảnh xem trước.')}
        onOpen={() => setOpen('photo')}
      />
      <ReceiptPaper receipt={receipt} onOpenTransaction={openTransaction} />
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
      <ReceiptImageViewer
        visible={open === 'photo'}
        uri={photo.uri}
        loading={photo.loading}
        failed={photo.failed}
        title={merchant || t('Hóa đơn')}
        onRetry={photo.retry}
        onClose={() => setOpen(null)}
      />
      <RecognizedText
        text={rawText}
        source={t('OCR: {{provider}} · Độ tin cậy: {{confidence}}', {
          provider: receipt.ocrProvider ?? '—',
          confidence: certaintyText(receipt.confidence),
        })}
        visible={open === 'text'}
        onClose={() => setOpen(null)}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  page: { gap: 20 },
  buttons: { flexDirection: 'row', gap: 12 },
  button: { flex: 1 },
});
