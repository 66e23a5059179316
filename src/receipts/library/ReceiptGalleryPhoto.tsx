import { StyleSheet } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import type { MobileColors } from '@/src/design/palettes';
import { figmaRadii } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { ReceiptImage } from './ReceiptImage';
import type { ReceiptGalleryRow } from './receiptGallery';
import { useReceiptPhoto } from './useReceiptPhoto';

interface ReceiptGalleryPhotoProps {
  /** Absent in device-only mode, where the entry brings its photo along. */
  owner?: string;
  entry: Pick<ReceiptGalleryRow, 'uri' | 'path' | 'title'>;
}

/** The photo of one receipt of the calendar. */
export function ReceiptGalleryPhoto({ owner, entry: { uri, path, title } }: ReceiptGalleryPhotoProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('calendar');
  const photo = useReceiptPhoto({ owner, path, uri });
  return (
    <ReceiptImage
      uri={photo.uri}
      loading={photo.loading}
      failed={!photo.uri && !photo.loading}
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
