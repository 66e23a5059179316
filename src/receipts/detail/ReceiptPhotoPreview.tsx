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

interface PinnedPhotoProps {
  photo: ReceiptPhoto;
  loadingLabel: string;
  errorLabel: string;
  /** Said below the drawing that stands in for a photo which isn't there. */
  emptyLabel?: string;
  onOpen: () => void;
}

/** The photo of the receipt as a print that is taped to the page. */
export function PinnedPhoto({ photo, loadingLabel, errorLabel, emptyLabel, onOpen }: PinnedPhotoProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  const [drawn, setDrawn] = useState<string | null>(null);
  return (
    <View style={styles.print}>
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
        onImageLoad={() => setDrawn(photo.uri)}
        onImageError={() => setDrawn(null)}
        emptyFallback={
          <>
            <PaperArt id="receipt" />
            {emptyLabel ? <TandryText style={styles.empty}>{emptyLabel}</TandryText> : null}
          </>
        }
      />
      {photo.uri && photo.uri === drawn ? (
        <>
          <AccessiblePressable
            accessibilityRole="imagebutton"
            accessibilityLabel={t('Xem ảnh hoá đơn')}
            hitSlop={0}
            onPress={onOpen}
            style={styles.target}
          />
          <AccessiblePressable
            accessibilityLabel={t('Phóng to ảnh hoá đơn')}
            onPress={onOpen}
            style={styles.zoom}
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
    // White in every theme, as photos are.
    print: {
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
    target: { ...StyleSheet.absoluteFill, bottom: 22 },
    zoom: {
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
