import { StyleSheet } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { figmaRadii } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { ReceiptImage } from './ReceiptImage';
import type { ReceiptGalleryRow } from './receiptGallery';
import { useGuestReceipt } from './useGuestReceipt';
import { useReceiptPhoto } from './useReceiptPhoto';

interface ReceiptGalleryPhotoProps {
  /** Absent in device-only mode, where the photo lies with the transaction's receipt. */
  owner?: string;
  entry: Pick<ReceiptGalleryRow, 'uri' | 'path' | 'title'> & Partial<ReceiptGalleryRow>;
}

/** The photo of one receipt of the calendar. */
export function ReceiptGalleryPhoto({ owner, entry }: ReceiptGalleryPhotoProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('calendar');
  const { path, title, transactionId = null } = entry;
  const kept = useGuestReceipt(owner ? null : transactionId);
  const photo = useReceiptPhoto({ owner, path, uri: entry.uri ?? kept.photoUri });
  const loading = photo.loading || kept.loading;
  return (
    <ReceiptImage
      uri={photo.uri}
      loading={loading}
      failed={!photo.uri && !loading}
      attempt={photo.attempt}
      resizeMode="contain"
      style={styles.frame}
      accessible
      accessibilityLabel={t('receiptPhoto', { title })}
      loadingLabel={t('openingReceipt')}
      errorLabel={t('photoError')}
      retryLabel={t('reloadPhoto')}
      onRetry={photo.retry}
    />
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    frame: {
      alignSelf: 'stretch',
      height: 320,
      borderRadius: figmaRadii.receipt,
      backgroundColor: colors.canvas,
    },
  });
