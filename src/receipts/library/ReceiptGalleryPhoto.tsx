/*
 * Finds the photo of one receipt and passes its state to `ReceiptImage`. In device-only mode,
 * `useGuestReceipt` can supply a local address from the transaction. `useReceiptPhoto` takes that
 * address or the cloud path, and also provides the retry.
 */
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
  /** The id of the signed-in user. Undefined in device-only mode. */
  owner?: string;
  /**
   * Only the address, path and title are needed, so a caller can show a photo without a full
   * gallery row.
   */
  entry: Pick<ReceiptGalleryRow, 'uri' | 'path' | 'title'> & Partial<ReceiptGalleryRow>;
}

/** Shows the photo of a receipt in the calendar. */
export function ReceiptGalleryPhoto({ owner, entry }: ReceiptGalleryPhotoProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('calendar');
  const { path, title, transactionId = null } = entry;
  // Hooks must run on every render, so a signed-in user passes null instead of skipping the call.
  const guestReceipt = useGuestReceipt(owner ? null : transactionId);
  // An address in the entry itself comes before the one found through the transaction.
  const photo = useReceiptPhoto({ owner, path, uri: entry.uri ?? guestReceipt.photoUri });
  // Both lookups count. Otherwise the error would appear while the device is still being searched,
  // since `failed` means no address and nothing loading.
  const loading = photo.loading || guestReceipt.loading;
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
