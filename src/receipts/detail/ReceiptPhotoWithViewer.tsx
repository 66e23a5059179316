import { useState } from 'react';
import { useTranslation } from '@/src/i18n/translator';
import type { CloudReceipt } from '@/src/session/apiReplies';
import { ReceiptImageViewer } from '../library/ReceiptImageViewer';
import type { ReceiptPhoto } from '../library/useReceiptPhoto';
import { PinnedPhoto } from './ReceiptPhotoPreview';

/** The photo of an account's receipt on the page, and the whole screen for who wants to read it. */
export function PinnedReceipt({ receipt, photo }: { receipt: CloudReceipt; photo: ReceiptPhoto }) {
  const { t } = useTranslation('common');
  const [open, setOpen] = useState(false);
  return (
    <>
      <PinnedPhoto
        photo={photo}
        loadingLabel={t('Đang tải ảnh hoá đơn')}
        errorLabel={t('Không tải được ảnh xem trước.')}
        emptyLabel={t('Không tải được ảnh xem trước.')}
        onOpen={() => setOpen(true)}
      />
      <ReceiptImageViewer
        visible={open}
        uri={photo.uri}
        loading={photo.loading}
        failed={photo.failed}
        title={receipt.merchant || t('Hóa đơn')}
        onRetry={photo.retry}
        onClose={() => setOpen(false)}
      />
    </>
  );
}
