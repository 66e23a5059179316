import { useState } from 'react';
import { Animated, StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { IconButton } from '@/src/design/IconButton';
import { TandryText } from '@/src/design/TandryText';
import { figmaColors, figmaRadii, figmaType } from '@/src/design/tokens';
import { useSingleAction } from '@/src/design/useSingleAction';
import { useTranslation } from '@/src/i18n/translator';
import { Overlay } from '@/src/platform/Overlay';
import { createZoom } from './createZoom';
import { ReceiptImage } from './ReceiptImage';
import { shareReceiptPhoto } from './shareReceiptPhoto';

interface ReceiptImageViewerProps {
  visible: boolean;
  uri: string | null;
  /** Shown above the photo, and used as the name of the shared file. */
  title: string;
  onClose: () => void;
  loading?: boolean;
  failed?: boolean;
  onRetry?: () => void;
}

/** Shows a receipt photo in full screen. The user can zoom, rotate and save it. */
export function ReceiptImageViewer({
  visible,
  uri,
  title,
  onClose,
  loading = false,
  failed = false,
  onRetry,
}: ReceiptImageViewerProps) {
  const { t } = useTranslation('common');
  const { top, bottom } = useSafeAreaInsets();
  const [zoom] = useState(createZoom);
  const [quarterTurns, setQuarterTurns] = useState(0);
  const [attempt, setAttempt] = useState(0);
  const [failedImage, setFailedImage] = useState<{ uri: string | null; attempt: number } | null>(null);
  const { busy, run } = useSingleAction();
  const isSaving = busy !== null;
  const [message, setMessage] = useState('');

  const hasLoadingFailed =
    failed || (failedImage !== null && failedImage.uri === uri && failedImage.attempt === attempt);
  const hasPhoto = Boolean(uri) && !hasLoadingFailed;

  const close = () => {
    zoom.reset();
    setQuarterTurns(0);
    onClose();
  };
  const save = () =>
    run('save', async () => {
      if (!uri) return;
      setMessage('');
      await shareReceiptPhoto(uri, title, t('Lưu ảnh hoá đơn')).catch(() =>
        setMessage(t('Chưa lưu được ảnh. Hãy thử lại.')),
      );
    });

  const transform = [
    { translateX: zoom.offset.x },
    { translateY: zoom.offset.y },
    { scale: zoom.scale },
    { rotate: `${quarterTurns * 90}deg` },
  ];
  return (
    <Overlay visible={visible} onRequestClose={close} animation="fade">
      <View aria-modal style={[styles.screen, { paddingTop: top + 8, paddingBottom: Math.max(16, bottom) }]}>
        <View style={styles.header}>
          <IconButton icon="close" label={t('Đóng')} variant="onDark" onPress={close} />
          <TandryText accessibilityRole="header" numberOfLines={1} style={styles.title}>
            {title}
          </TandryText>
          {hasPhoto ? (
            <IconButton
              icon="rotate-right"
              label={t('Xoay ảnh')}
              variant="onDark"
              onPress={() => {
                zoom.reset();
                setQuarterTurns((quarterTurns + 1) % 4);
              }}
            />
          ) : null}
        </View>
        <View style={styles.photoArea} {...(hasPhoto && zoom.panHandlers)}>
          {uri || loading || hasLoadingFailed ? (
            <Animated.View style={[styles.photoFrame, { transform }]}>
              <ReceiptImage
                uri={uri}
                loading={loading}
                failed={hasLoadingFailed}
                attempt={attempt}
                resizeMode="contain"
                style={styles.photo}
                accessible
                accessibilityLabel={t('Ảnh hoá đơn')}
                loadingLabel={t('Đang tải ảnh hoá đơn')}
                errorLabel={t('Không tải được ảnh xem trước.')}
                retryLabel={t('Thử lại')}
                indicatorColor={figmaColors.primary}
                textColor={figmaColors.muted}
                onImageError={() => setFailedImage({ uri, attempt })}
                onRetry={() => {
                  zoom.reset();
                  setAttempt(attempt + 1);
                  onRetry?.();
                }}
              />
            </Animated.View>
          ) : (
            <TandryText style={styles.message}>{t('Không có ảnh hoá đơn')}</TandryText>
          )}
        </View>
        {message ? (
          <TandryText accessibilityRole="alert" style={styles.message}>
            {message}
          </TandryText>
        ) : null}
        <TandryText style={styles.hint}>{t('Chụm hai ngón hoặc chạm hai lần để phóng to')}</TandryText>
        {hasPhoto ? (
          <AccessiblePressable
            disabled={isSaving}
            onPress={save}
            style={[styles.save, isSaving && styles.disabled]}
          >
            <TandryText style={styles.saveLabel}>{t(isSaving ? 'Đang chuẩn bị…' : 'Lưu ảnh')}</TandryText>
          </AccessiblePressable>
        ) : null}
      </View>
    </Overlay>
  );
}

const screenMargin = 16;

// The colors are the same in every theme.
const styles = StyleSheet.create({
  screen: { flex: 1, gap: 12, paddingHorizontal: screenMargin, backgroundColor: figmaColors.text },
  header: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 48 },
  title: { ...figmaType.titleSection, flex: 1, color: figmaColors.onCamera },
  // No side margins, so that a zoomed photo can use the full width.
  photoArea: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    marginHorizontal: -screenMargin,
    paddingHorizontal: screenMargin,
    overflow: 'hidden',
  },
  photoFrame: { width: '100%', height: '86%', borderRadius: 8, backgroundColor: figmaColors.paper },
  photo: { flex: 1, borderRadius: 8 },
  message: { ...figmaType.bodyStrong, color: figmaColors.onCamera, textAlign: 'center' },
  hint: { ...figmaType.bodySmall, color: figmaColors.onCamera, opacity: 0.75, textAlign: 'center' },
  save: {
    alignSelf: 'center',
    justifyContent: 'center',
    paddingHorizontal: 28,
    borderRadius: figmaRadii.pill,
    backgroundColor: figmaColors.pocketCoral,
  },
  saveLabel: { ...figmaType.button, color: figmaColors.text },
  disabled: { opacity: 0.5 },
});
