import { useIsFocused } from 'expo-router';
import { type RefObject, useEffect, useEffectEvent, useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';
import { FigmaButton } from '@/src/design/FigmaButton';
import { TandryText } from '@/src/design/TandryText';
import { figmaColors, figmaRadii, figmaType } from '@/src/design/tokens';
import { LiveCamera, type LiveCameraHandle } from '@/src/platform/camera';
import { isForeground, onForegroundChange } from '@/src/platform/device';

interface ViewfinderProps {
  camera: RefObject<LiveCameraHandle | null>;
  isTorchOn: boolean;
  isCameraReady: boolean;
  error: string | null;
  onCameraReadyChange: (ready: boolean) => void;
  onError: (error: string | null) => void;
}

/** Shows the live image of the camera. */
export function Viewfinder({
  camera,
  isTorchOn,
  isCameraReady,
  error,
  onCameraReadyChange,
  onError,
}: ViewfinderProps) {
  const isInForeground = useSyncExternalStore(onForegroundChange, isForeground, () => true);
  const isCameraOn = useIsFocused() && isInForeground && !error;
  const markCameraNotReady = useEffectEvent(() => onCameraReadyChange(false));
  useEffect(() => {
    if (!isCameraOn) markCameraNotReady();
  }, [isCameraOn]);

  return (
    <View style={styles.frame}>
      {isCameraReady && !error ? null : (
        <View style={styles.message}>
          <TandryText accessibilityRole={error ? 'alert' : undefined} style={styles.messageText}>
            {error ?? 'Camera đang chuẩn bị'}
          </TandryText>
          {error ? (
            <FigmaButton
              label="Thử lại camera"
              variant="secondary"
              size="medium"
              onPress={() => onError(null)}
            />
          ) : null}
        </View>
      )}
      {isCameraOn ? (
        <LiveCamera
          ref={camera}
          torch={isTorchOn}
          onReady={() => onCameraReadyChange(true)}
          onError={() => onError('Không mở được camera. Bạn có thể thử lại hoặc chọn ảnh từ thư viện.')}
          style={styles.fill}
        />
      ) : null}
      {error ? null : <FramingGuide />}
    </View>
  );
}

function FramingGuide() {
  return (
    <View aria-hidden style={styles.guide}>
      <View style={[styles.corner, styles.topLeft]} />
      <View style={[styles.corner, styles.topRight]} />
      <View style={[styles.corner, styles.bottomLeft]} />
      <View style={[styles.corner, styles.bottomRight]} />
    </View>
  );
}

const cornerLineWidth = 4;
const cornerInset = 16;

const styles = StyleSheet.create({
  frame: {
    flex: 1,
    minHeight: 180,
    overflow: 'hidden',
    borderRadius: figmaRadii.card,
    backgroundColor: '#00000040',
  },
  message: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 16,
    padding: 32,
  },
  messageText: { ...figmaType.bodyStrong, color: figmaColors.paper, textAlign: 'center' },
  fill: StyleSheet.absoluteFill,
  guide: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  corner: {
    position: 'absolute',
    width: 44,
    height: 44,
    borderColor: figmaColors.paper,
    // The shadow makes the white frame visible on white paper.
    filter: [{ dropShadow: { offsetX: 0, offsetY: 0, standardDeviation: 3, color: '#00000099' } }],
  },
  topLeft: {
    top: cornerInset,
    left: cornerInset,
    borderTopWidth: cornerLineWidth,
    borderLeftWidth: cornerLineWidth,
    borderTopLeftRadius: 14,
  },
  topRight: {
    top: cornerInset,
    right: cornerInset,
    borderTopWidth: cornerLineWidth,
    borderRightWidth: cornerLineWidth,
    borderTopRightRadius: 14,
  },
  bottomLeft: {
    bottom: cornerInset,
    left: cornerInset,
    borderBottomWidth: cornerLineWidth,
    borderLeftWidth: cornerLineWidth,
    borderBottomLeftRadius: 14,
  },
  bottomRight: {
    bottom: cornerInset,
    right: cornerInset,
    borderBottomWidth: cornerLineWidth,
    borderRightWidth: cornerLineWidth,
    borderBottomRightRadius: 14,
  },
});
