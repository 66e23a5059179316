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
  torch: boolean;
  ready: boolean;
  error: string | null;
  onReady: (ready: boolean) => void;
  onError: (error: string | null) => void;
}

/** What the camera sees. It is released while nobody looks: on another screen, and in the background. */
export function Viewfinder({ camera, torch, ready, error, onReady, onError }: ViewfinderProps) {
  const inForeground = useSyncExternalStore(onForegroundChange, isForeground, () => true);
  const live = useIsFocused() && inForeground && !error;
  const released = useEffectEvent(() => onReady(false));
  useEffect(() => {
    if (!live) released();
  }, [live]);

  return (
    <View style={styles.frame}>
      {ready && !error ? null : (
        <View style={styles.waiting}>
          <TandryText accessibilityRole={error ? 'alert' : undefined} style={styles.words}>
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
      {live ? (
        <LiveCamera
          ref={camera}
          torch={torch}
          onReady={() => onReady(true)}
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

const stroke = 4;
const inset = 16;

const styles = StyleSheet.create({
  frame: {
    flex: 1,
    minHeight: 180,
    overflow: 'hidden',
    borderRadius: figmaRadii.card,
    backgroundColor: '#00000040',
  },
  waiting: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 16,
    padding: 32,
  },
  words: { ...figmaType.bodyStrong, color: figmaColors.paper, textAlign: 'center' },
  fill: StyleSheet.absoluteFill,
  guide: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  corner: {
    position: 'absolute',
    width: 44,
    height: 44,
    borderColor: figmaColors.paper,
    // The paper under them is white too.
    filter: [{ dropShadow: { offsetX: 0, offsetY: 0, standardDeviation: 3, color: '#00000099' } }],
  },
  topLeft: {
    top: inset,
    left: inset,
    borderTopWidth: stroke,
    borderLeftWidth: stroke,
    borderTopLeftRadius: 14,
  },
  topRight: {
    top: inset,
    right: inset,
    borderTopWidth: stroke,
    borderRightWidth: stroke,
    borderTopRightRadius: 14,
  },
  bottomLeft: {
    bottom: inset,
    left: inset,
    borderBottomWidth: stroke,
    borderLeftWidth: stroke,
    borderBottomLeftRadius: 14,
  },
  bottomRight: {
    bottom: inset,
    right: inset,
    borderBottomWidth: stroke,
    borderRightWidth: stroke,
    borderBottomRightRadius: 14,
  },
});
