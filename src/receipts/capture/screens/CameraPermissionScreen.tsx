import { useState } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { AppIcon, type IconName } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import { figmaShadow } from '@/src/design/figmaShadow';
import { IconButton } from '@/src/design/IconButton';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import { TandryScrollView } from '@/src/design/TandryScrollView';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType } from '@/src/design/tokens';
import type { CameraPermission } from '@/src/platform/camera';
import { openAppSettings } from '@/src/platform/device';
import { UnsavedReceipt } from './UnsavedReceiptNotice';

const promises: { icon: IconName; text: string }[] = [
  { icon: 'camera-outline', text: 'Chỉ bật khi bạn bấm chụp' },
  { icon: 'lock-outline', text: 'Ảnh hoá đơn lưu riêng trên máy' },
  { icon: 'shimmer', text: 'Đọc trên máy, không cần mạng' },
];

interface CameraPermissionScreenProps {
  /** Null until it is known. */
  permission: CameraPermission | null;
  onAsk: () => void;
  onCancel: () => void;
  onManual: () => void;
}

/** Stands where the camera would be, as long as the app may not use it. */
export function CameraPermissionScreen({
  permission,
  onAsk,
  onCancel,
  onManual,
}: CameraPermissionScreenProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const [advice, setAdvice] = useState<string | null>(null);
  if (!permission) {
    // Known within a blink as a rule: words would only flicker.
    return (
      <View style={styles.waiting}>
        <ActivityIndicator color={colors.primary} accessibilityLabel="Đang chuẩn bị camera" />
      </View>
    );
  }
  return (
    <SafeAreaView style={styles.screen}>
      <View style={styles.header}>
        <IconButton icon="arrow-left" label="Quay lại" variant="surface" onPress={onCancel} />
        <TandryText accessibilityRole="header" style={styles.heading}>
          Chụp hoá đơn
        </TandryText>
      </View>
      <TandryScrollView contentContainerStyle={styles.content}>
        <UnsavedReceipt />
        <View style={styles.picture}>
          <PaperArt id="receiptV2" style={styles.art} />
          <View style={styles.badge}>
            <AppIcon name="camera-outline" size={24} color={colors.onCamera} />
          </View>
        </View>
        <TandryText style={styles.title}>Cho TanDry dùng camera</TandryText>
        <TandryText accessibilityLiveRegion="polite" style={styles.reason}>
          {advice ?? 'Chụp hoá đơn, TanDry tự đọc tổng tiền và ngày. Bạn luôn xem lại trước khi lưu.'}
        </TandryText>
        <View style={styles.card}>
          {promises.map(({ icon, text }) => (
            <View key={text} style={styles.promise}>
              <View style={styles.tile}>
                <AppIcon name={icon} size={20} color={colors.primary} />
              </View>
              <TandryText style={styles.promiseText}>{text}</TandryText>
            </View>
          ))}
        </View>
      </TandryScrollView>
      <View style={styles.actions}>
        {permission.canAskAgain ? (
          <FigmaButton label="Cho phép dùng camera" fullWidth onPress={onAsk} />
        ) : (
          <FigmaButton
            label="Mở Cài đặt thiết bị"
            fullWidth
            onPress={() => {
              // A browser keeps its settings to itself.
              openAppSettings().catch(() =>
                setAdvice('Hãy cho phép camera trong cài đặt của trình duyệt rồi quay lại đây.'),
              );
            }}
          />
        )}
        <View style={styles.others}>
          <FigmaButton label="Nhập thủ công" variant="text" onPress={onManual} />
          <FigmaButton label="Để sau" variant="text" onPress={onCancel} />
        </View>
      </View>
    </SafeAreaView>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    waiting: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: colors.canvas },
    screen: { flex: 1, backgroundColor: colors.canvas },
    header: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 20, paddingBottom: 8 },
    heading: { ...figmaType.titleSection, color: colors.text },
    content: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: 12 },
    picture: {
      width: 190,
      height: 190,
      borderRadius: 95,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: colors.elevated,
    },
    art: { width: 150, height: 150 },
    badge: {
      position: 'absolute',
      right: 6,
      bottom: 6,
      width: 52,
      height: 52,
      borderRadius: 26,
      borderWidth: 4,
      borderColor: colors.canvas,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: colors.camera,
    },
    title: { ...figmaType.display, marginTop: 8, color: colors.text, textAlign: 'center' },
    reason: { ...figmaType.bodySmall, maxWidth: 300, color: colors.muted, textAlign: 'center' },
    card: {
      alignSelf: 'stretch',
      gap: 14,
      marginTop: 12,
      padding: 18,
      borderRadius: figmaRadii.receipt,
      backgroundColor: colors.paper,
      ...figmaShadow('paper'),
    },
    promise: { flexDirection: 'row', alignItems: 'center', gap: 12 },
    tile: {
      width: 36,
      height: 36,
      borderRadius: 12,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: colors.elevated,
    },
    promiseText: { ...figmaType.bodyStrong, flex: 1, color: colors.text },
    actions: { gap: 4, padding: 20, paddingTop: 8 },
    others: { flexDirection: 'row', justifyContent: 'center', gap: 8 },
  });
