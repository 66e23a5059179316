/*
 * Lets the user photograph a receipt, choose a picture from the gallery or switch to manual entry.
 * ReceiptCamera shows the permission screen until access is granted and only then mounts
 * CameraView, which holds the state of the camera. Viewfinder gets the camera ref and reports
 * readiness and errors back, and together with the parent's disabled flag this decides whether the
 * shutter works. A finished photo leaves through onCapture as a URI.
 */
import { StatusBar } from 'expo-status-bar';
import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon, type IconName } from '@/src/design/AppIcon';
import { maxIllustrationScale } from '@/src/design/illustrationScale';
import { TandryText } from '@/src/design/TandryText';
import { figmaColors, figmaRadii, figmaType } from '@/src/design/tokens';
import { getSaveErrorMessage } from '@/src/i18n/saveErrorMessage';
import type { LiveCameraHandle } from '@/src/platform/camera';
import { prepareReceiptOcr } from '../recognizeReceipt';
import { CameraPermissionScreen } from './CameraPermissionScreen';
import { UnsavedReceiptNotice } from './UnsavedReceiptNotice';
import { useCameraPermission } from './useCameraPermission';
import { Viewfinder } from './Viewfinder';

export interface ReceiptCameraProps {
  /**
   * Can be called after the camera view has gone, because a photo in progress isn't cancelled. The
   * receiver has to handle a late photo.
   */
  onCapture: (uri: string) => void;
  onLibrary: () => void;
  onCancel: () => void;
  onManual: () => void;
  /**
   * Blocks the shutter and the gallery button. Closing, the light and manual entry don't depend on
   * it, so the user always has a way out.
   */
  disabled?: boolean;
  /**
   * Shows a spinner in place of the gallery icon and marks that button as busy for screen readers.
   */
  isPickingPhoto?: boolean;
}

export function ReceiptCamera(props: ReceiptCameraProps) {
  const { permission, request } = useCameraPermission();
  // Loads the text recognizer early, while the user aims the camera.
  useEffect(prepareReceiptOcr, []);
  // A permission that isn't known yet also leads to the permission screen, which gets the value as
  // it is and can tell the cases apart.
  return permission?.granted ? (
    <CameraView {...props} />
  ) : (
    <CameraPermissionScreen
      permission={permission}
      onRequestPermission={request}
      onCancel={props.onCancel}
      onManual={props.onManual}
    />
  );
}

function CameraView({
  onCapture,
  onLibrary,
  onCancel,
  onManual,
  disabled = false,
  isPickingPhoto = false,
}: ReceiptCameraProps) {
  // Passed to Viewfinder and empty until a camera is attached, so takePhoto checks it before use.
  const camera = useRef<LiveCameraHandle>(null);
  const [ready, setReady] = useState(false);
  const [isCapturing, setIsCapturing] = useState(false);
  // Lives in this view, so the light is off again whenever the camera is reopened.
  const [torch, setTorch] = useState(false);
  const [error, setError] = useState<string | null>(null);
  // All three must hold: the camera has reported that it is ready, no photo is being taken, and
  // the parent accepts photos. The gallery button doesn't wait for readiness, so a picture can be
  // chosen even if the camera doesn't start.
  const canCapture = ready && !isCapturing && !disabled;

  const takePhoto = async () => {
    // Repeats the check of the disabled button, so the function is also correct if it is called in
    // another way.
    if (!canCapture || !camera.current) return;
    // Set before the wait, so that the shutter, gallery and manual entry are disabled while the
    // photo is taken.
    setIsCapturing(true);
    try {
      // Only the URI is passed on. The result of onCapture isn't awaited, so the catch below
      // covers the camera and errors that onCapture throws directly, but not work it continues
      // later.
      onCapture((await camera.current.takePhoto()).uri);
    } catch (captureError) {
      setError(getSaveErrorMessage(captureError, 'Chưa chụp được ảnh. Hãy thử lại hoặc chọn từ thư viện.'));
    } finally {
      // Runs after a failure too, so the user can try again.
      setIsCapturing(false);
    }
  };

  return (
    <SafeAreaView style={styles.screen}>
      <StatusBar style="light" />
      <View style={styles.header}>
        <RoundButton icon="close" label="Đóng camera" onPress={onCancel} />
        <TandryText accessibilityRole="header" style={styles.title}>
          Chụp hoá đơn
        </TandryText>
        <RoundButton
          icon={torch ? 'flash' : 'flash-off'}
          label={torch ? 'Tắt đèn' : 'Bật đèn'}
          isActive={torch}
          onPress={() => setTorch(!torch)}
        />
      </View>

      <UnsavedReceiptNotice />
      <Viewfinder
        camera={camera}
        isTorchOn={torch}
        isCameraReady={ready}
        error={error}
        onCameraReadyChange={setReady}
        onError={setError}
      />
      <TandryText style={styles.hint}>Đặt cả tờ hoá đơn trong khung</TandryText>

      <View style={styles.controls}>
        <RoundButton
          icon="image-outline"
          label="Chọn ảnh từ thư viện"
          disabled={isCapturing || disabled}
          busy={isPickingPhoto}
          onPress={onLibrary}
        />
        <AccessiblePressable
          accessibilityLabel="Chụp hóa đơn"
          accessibilityState={{ busy: isCapturing }}
          disabled={!canCapture}
          onPress={takePhoto}
          style={[styles.shutter, !canCapture && styles.disabled]}
        >
          {isCapturing ? (
            <ActivityIndicator color={figmaColors.paper} accessibilityLabel="Đang chụp hóa đơn" />
          ) : (
            <View style={styles.shutterCenter} />
          )}
        </AccessiblePressable>
        <AccessiblePressable
          accessibilityLabel="Nhập thông tin thủ công"
          disabled={isCapturing}
          onPress={onManual}
          style={styles.roundButton}
        >
          <TandryText maxFontSizeMultiplier={maxIllustrationScale} style={styles.manualText}>
            {'Nhập\ntay'}
          </TandryText>
        </AccessiblePressable>
      </View>
    </SafeAreaView>
  );
}

interface RoundButtonProps {
  icon: IconName;
  label: string;
  onPress: () => void;
  disabled?: boolean;
  /**
   * Replaces the icon with a spinner but doesn't block presses. That takes disabled.
   */
  busy?: boolean;
  isActive?: boolean;
}

/**
 * An active button turns light with a dark icon, the reverse of its normal look, so the icon stays
 * readable. The radius of 26 is half of the 52 width, which makes the button round.
 */
function RoundButton({ icon, label, onPress, disabled, busy = false, isActive = false }: RoundButtonProps) {
  return (
    <AccessiblePressable
      accessibilityLabel={label}
      accessibilityState={{ busy }}
      disabled={disabled}
      onPress={onPress}
      style={[styles.roundButton, isActive && styles.isActive, disabled && styles.disabled]}
    >
      {busy ? (
        <ActivityIndicator color={figmaColors.paper} />
      ) : (
        <AppIcon name={icon} size={24} color={isActive ? figmaColors.text : figmaColors.paper} />
      )}
    </AccessiblePressable>
  );
}

/**
 * The last two digits are the opacity: 1F is 31 of 255, or about 12%. The dark background shows
 * through the buttons and the hint.
 */
const translucentWhite = '#FFFFFF1F';

// The screen is dark in every theme, so that a white receipt is easy to see.
const styles = StyleSheet.create({
  screen: { flex: 1, gap: 16, padding: 20, backgroundColor: figmaColors.text },
  header: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  title: { ...figmaType.titleSection, flex: 1, color: figmaColors.paper, textAlign: 'center' },
  hint: {
    ...figmaType.captionStrong,
    alignSelf: 'center',
    overflow: 'hidden',
    paddingVertical: 8,
    paddingHorizontal: 16,
    borderRadius: figmaRadii.pill,
    backgroundColor: translucentWhite,
    color: figmaColors.paper,
  },
  controls: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: 20,
    paddingBottom: 12,
  },
  roundButton: {
    width: 52,
    height: 52,
    borderRadius: 26,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: translucentWhite,
  },
  isActive: { backgroundColor: figmaColors.warningSurface },
  manualText: { ...figmaType.micro, color: figmaColors.paper, textAlign: 'center' },
  shutter: {
    width: 80,
    height: 80,
    borderRadius: 40,
    borderWidth: 4,
    borderColor: figmaColors.paper,
    alignItems: 'center',
    justifyContent: 'center',
  },
  shutterCenter: { width: 62, height: 62, borderRadius: 31, backgroundColor: figmaColors.paper },
  disabled: { opacity: 0.5 },
});
