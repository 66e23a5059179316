import { StatusBar } from 'expo-status-bar';
import { useEffect, useRef, useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon, type IconName } from '@/src/design/AppIcon';
import { maxPaperScale } from '@/src/design/illustrationScale';
import { TandryText } from '@/src/design/TandryText';
import { figmaColors, figmaRadii, figmaType } from '@/src/design/tokens';
import { saveErrorMessage } from '@/src/i18n/saveErrorMessage';
import type { LiveCameraHandle } from '@/src/platform/camera';
import { prepareReceiptOcr } from '../recognizeReceipt';
import { CameraPermissionScreen } from './CameraPermissionScreen';
import { UnsavedReceipt } from './UnsavedReceiptNotice';
import { useCameraPermission } from './useCameraPermission';
import { Viewfinder } from './Viewfinder';

export interface ReceiptCameraProps {
  /** A photo was taken. */
  onCapture: (uri: string) => void;
  onLibrary: () => void;
  onCancel: () => void;
  onManual: () => void;
  /** No photo can be taken in yet. */
  disabled?: boolean;
  /** A photo from the gallery is on its way. */
  picking?: boolean;
}

export function ReceiptCamera(props: ReceiptCameraProps) {
  const { permission, ask } = useCameraPermission();
  // The recogniser gets ready while the person aims.
  useEffect(prepareReceiptOcr, []);
  return permission?.granted ? (
    <OpenCamera {...props} />
  ) : (
    <CameraPermissionScreen
      permission={permission}
      onAsk={ask}
      onCancel={props.onCancel}
      onManual={props.onManual}
    />
  );
}

function OpenCamera({
  onCapture,
  onLibrary,
  onCancel,
  onManual,
  disabled = false,
  picking = false,
}: ReceiptCameraProps) {
  const camera = useRef<LiveCameraHandle>(null);
  const [ready, setReady] = useState(false);
  const [shooting, setShooting] = useState(false);
  const [torch, setTorch] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const canShoot = ready && !shooting && !disabled;

  const shoot = async () => {
    if (!canShoot || !camera.current) return;
    setShooting(true);
    try {
      onCapture((await camera.current.takePhoto()).uri);
    } catch (failure) {
      setError(saveErrorMessage(failure, 'Chưa chụp được ảnh. Hãy thử lại hoặc chọn từ thư viện.'));
    } finally {
      setShooting(false);
    }
  };

  return (
    <SafeAreaView style={styles.screen}>
      <StatusBar style="light" />
      <View style={styles.top}>
        <RoundButton icon="close" label="Đóng camera" onPress={onCancel} />
        <TandryText accessibilityRole="header" style={styles.title}>
          Chụp hoá đơn
        </TandryText>
        <RoundButton
          icon={torch ? 'flash' : 'flash-off'}
          label={torch ? 'Tắt đèn' : 'Bật đèn'}
          lit={torch}
          onPress={() => setTorch(!torch)}
        />
      </View>

      <UnsavedReceipt />
      <Viewfinder
        camera={camera}
        torch={torch}
        ready={ready}
        error={error}
        onReady={setReady}
        onError={setError}
      />
      <TandryText style={styles.hint}>Đặt cả tờ hoá đơn trong khung</TandryText>

      <View style={styles.controls}>
        <RoundButton
          icon="image-outline"
          label="Chọn ảnh từ thư viện"
          disabled={shooting || disabled}
          busy={picking}
          onPress={onLibrary}
        />
        <AccessiblePressable
          accessibilityLabel="Chụp hóa đơn"
          accessibilityState={{ busy: shooting }}
          disabled={!canShoot}
          onPress={shoot}
          style={[styles.shutter, !canShoot && styles.resting]}
        >
          {shooting ? (
            <ActivityIndicator color={figmaColors.paper} accessibilityLabel="Đang chụp hóa đơn" />
          ) : (
            <View style={styles.disc} />
          )}
        </AccessiblePressable>
        <AccessiblePressable
          accessibilityLabel="Nhập thông tin thủ công"
          disabled={shooting}
          onPress={onManual}
          style={styles.round}
        >
          <TandryText maxFontSizeMultiplier={maxPaperScale} style={styles.manual}>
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
  busy?: boolean;
  lit?: boolean;
}

function RoundButton({ icon, label, onPress, disabled, busy = false, lit = false }: RoundButtonProps) {
  return (
    <AccessiblePressable
      accessibilityLabel={label}
      accessibilityState={{ busy }}
      disabled={disabled}
      onPress={onPress}
      style={[styles.round, lit && styles.lit, disabled && styles.resting]}
    >
      {busy ? (
        <ActivityIndicator color={figmaColors.paper} />
      ) : (
        <AppIcon name={icon} size={24} color={lit ? figmaColors.text : figmaColors.paper} />
      )}
    </AccessiblePressable>
  );
}

const veil = '#FFFFFF1F';

// Dark in every theme, so that the paper in the viewfinder stands out.
const styles = StyleSheet.create({
  screen: { flex: 1, gap: 16, padding: 20, backgroundColor: figmaColors.text },
  top: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  title: { ...figmaType.titleSection, flex: 1, color: figmaColors.paper, textAlign: 'center' },
  hint: {
    ...figmaType.captionStrong,
    alignSelf: 'center',
    overflow: 'hidden',
    paddingVertical: 8,
    paddingHorizontal: 16,
    borderRadius: figmaRadii.pill,
    backgroundColor: veil,
    color: figmaColors.paper,
  },
  controls: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: 20,
    paddingBottom: 12,
  },
  round: {
    width: 52,
    height: 52,
    borderRadius: 26,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: veil,
  },
  lit: { backgroundColor: figmaColors.warningSurface },
  manual: { ...figmaType.micro, color: figmaColors.paper, textAlign: 'center' },
  shutter: {
    width: 80,
    height: 80,
    borderRadius: 40,
    borderWidth: 4,
    borderColor: figmaColors.paper,
    alignItems: 'center',
    justifyContent: 'center',
  },
  disc: { width: 62, height: 62, borderRadius: 31, backgroundColor: figmaColors.paper },
  resting: { opacity: 0.5 },
});
