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
  /** Also names the file that is shared. */
  title: string;
  onClose: () => void;
  loading?: boolean;
  failed?: boolean;
  /** Asks for the photo again. */
  onRetry?: () => void;
}

/** One receipt photo on the whole screen: to zoom into, to turn, to take along. */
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
  const [broken, setBroken] = useState<{ uri: string | null; attempt: number } | null>(null);
  const { busy, run } = useSingleAction();
  const saving = busy !== null;
  const [message, setMessage] = useState('');

  const hasFailed = failed || (broken !== null && broken.uri === uri && broken.attempt === attempt);
  const canHandle = Boolean(uri) && !hasFailed;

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
        <View style={styles.bar}>
          <IconButton icon="close" label={t('Đóng')} variant="onDark" onPress={close} />
          <TandryText accessibilityRole="header" numberOfLines={1} style={styles.title}>
            {title}
          </TandryText>
          {canHandle ? (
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
        <View style={styles.stage} {...(canHandle && zoom.panHandlers)}>
          {uri || loading || hasFailed ? (
            <Animated.View style={[styles.paper, { transform }]}>
              <ReceiptImage
                uri={uri}
                loading={loading}
                failed={hasFailed}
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
                onImageError={() => setBroken({ uri, attempt })}
                onRetry={() => {
                  zoom.reset();
                  setAttempt(attempt + 1);
                  onRetry?.();
                }}
              />
            </Animated.View>
          ) : (
            <TandryText style={styles.words}>{t('Không có ảnh hoá đơn')}</TandryText>
          )}
        </View>
        {message ? (
          <TandryText accessibilityRole="alert" style={styles.words}>
            {message}
          </TandryText>
        ) : null}
        <TandryText style={styles.hint}>{t('Chụm hai ngón hoặc chạm hai lần để phóng to')}</TandryText>
        {canHandle ? (
          <AccessiblePressable
            disabled={saving}
            onPress={save}
            style={[styles.save, saving && styles.resting]}
          >
            <TandryText style={styles.saveLabel}>{t(saving ? 'Đang chuẩn bị…' : 'Lưu ảnh')}</TandryText>
          </AccessiblePressable>
        ) : null}
      </View>
    </Overlay>
  );
}

const margin = 16;

// The same in every theme, as photos are.
const styles = StyleSheet.create({
  screen: { flex: 1, gap: 12, paddingHorizontal: margin, backgroundColor: figmaColors.text },
  bar: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: 48 },
  title: { ...figmaType.titleSection, flex: 1, color: figmaColors.onCamera },
  // A zoomed photo reaches from edge to edge.
  stage: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    marginHorizontal: -margin,
    paddingHorizontal: margin,
    overflow: 'hidden',
  },
  paper: { width: '100%', height: '86%', borderRadius: 8, backgroundColor: figmaColors.paper },
  photo: { flex: 1, borderRadius: 8 },
  words: { ...figmaType.bodyStrong, color: figmaColors.onCamera, textAlign: 'center' },
  hint: { ...figmaType.bodySmall, color: figmaColors.onCamera, opacity: 0.75, textAlign: 'center' },
  save: {
    alignSelf: 'center',
    justifyContent: 'center',
    paddingHorizontal: 28,
    borderRadius: figmaRadii.pill,
    backgroundColor: figmaColors.pocketCoral,
  },
  saveLabel: { ...figmaType.button, color: figmaColors.text },
  resting: { opacity: 0.5 },
});
