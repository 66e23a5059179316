import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { figmaShadow } from '@/src/design/figmaShadow';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaColors, figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';
import { ReceiptImage } from '../library/ReceiptImage';
import type { ReceiptPhoto } from '../library/useReceiptPhoto';

interface ReceiptPhotoPreviewProps {
  photo: ReceiptPhoto;
  loadingLabel: string;
  errorLabel: string;
  /** The text that is shown if there is no photo. */
  emptyLabel?: string;
  onOpen: () => void;
}

/** Shows a receipt photo in a white frame. The user can tap it to open it. */
export function ReceiptPhotoPreview({
  photo,
  loadingLabel,
  errorLabel,
  emptyLabel,
  onOpen,
}: ReceiptPhotoPreviewProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  const [loadedUri, setLoadedUri] = useState<string | null>(null);
  return (
    <View style={styles.frame}>
      <ReceiptImage
        uri={photo.uri}
        loading={photo.loading}
        failed={photo.failed}
        attempt={photo.attempt}
        accessible={false}
        style={styles.picture}
        loadingLabel={loadingLabel}
        errorLabel={errorLabel}
        retryLabel={t('Thử lại')}
        onRetry={photo.retry}
        onImageLoad={() => setLoadedUri(photo.uri)}
        onImageError={() => setLoadedUri(null)}
        emptyFallback={
          <>
            <PaperArt id="receipt" />
            {emptyLabel ? <TandryText style={styles.empty}>{emptyLabel}</TandryText> : null}
          </>
        }
      />
      {photo.uri && photo.uri === loadedUri ? (
        <>
          <AccessiblePressable
            accessibilityRole="imagebutton"
            accessibilityLabel={t('Xem ảnh hoá đơn')}
            hitSlop={0}
            onPress={onOpen}
            style={styles.openButton}
          />
          <AccessiblePressable
            accessibilityLabel={t('Phóng to ảnh hoá đơn')}
            onPress={onOpen}
            style={styles.zoomButton}
          >
            <AppIcon name="magnify" size={20} color={colors.text} />
          </AccessiblePressable>
        </>
      ) : null}
      <View aria-hidden style={styles.tape} />
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    // The frame is white in every theme, like a printed photo.
    frame: {
      alignSelf: 'center',
      width: 216,
      marginTop: 12,
      marginBottom: 4,
      padding: 10,
      paddingBottom: 22,
      borderRadius: 6,
      backgroundColor: figmaColors.paper,
      transform: [{ rotate: '2deg' }],
      ...figmaShadow('paper'),
    },
    picture: { height: 220, borderRadius: 3, backgroundColor: colors.elevated },
    empty: {
      ...figmaType.bodySmall,
      marginTop: 20,
      paddingHorizontal: 16,
      color: colors.muted,
      textAlign: 'center',
    },
    openButton: { ...StyleSheet.absoluteFill, bottom: 22 },
    zoomButton: {
      position: 'absolute',
      right: 16,
      bottom: 28,
      width: 40,
      height: 40,
      borderRadius: 20,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: colors.paper,
      ...figmaShadow('stub'),
    },
    tape: {
      position: 'absolute',
      alignSelf: 'center',
      top: -11,
      width: 76,
      height: 22,
      opacity: 0.85,
      backgroundColor: colors.pocketCoral,
      transform: [{ rotate: '-4deg' }],
    },
  });
