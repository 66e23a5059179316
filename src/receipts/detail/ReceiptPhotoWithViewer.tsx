import { useState } from 'react';
import { useTranslation } from '@/src/i18n/translator';
import type { CloudReceipt } from '@/src/session/apiReplies';
import { ReceiptImageViewer } from '../library/ReceiptImageViewer';
import type { ReceiptPhoto } from '../library/useReceiptPhoto';
import { ReceiptPhotoPreview } from './ReceiptPhotoPreview';

/** Shows the photo of a receipt. The user can tap it to see it in full screen. */
export function ReceiptPhotoWithViewer({ receipt, photo }: { receipt: CloudReceipt; photo: ReceiptPhoto }) {
  const { t } = useTranslation('common');
  const [isViewerOpen, setIsViewerOpen] = useState(false);
  return (
    <>
      <ReceiptPhotoPreview
        photo={photo}
        loadingLabel={t('Đang tải ảnh hoá đơn')}
        errorLabel={t('Không tải được ảnh xem trước.')}
        emptyLabel={t('Không tải được ảnh xem trước.')}
        onOpen={() => setIsViewerOpen(true)}
      />
      <ReceiptImageViewer
        visible={isViewerOpen}
        uri={photo.uri}
        loading={photo.loading}
        failed={photo.failed}
        title={receipt.merchant || t('Hóa đơn')}
        onRetry={photo.retry}
        onClose={() => setIsViewerOpen(false)}
      />
    </>
  );
}
