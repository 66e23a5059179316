/*
 * Explains why the camera is needed and offers the step that fits the permission. While the
 * permission is null, a spinner is shown. After that, `canAskAgain` decides between asking in the
 * app and opening the device settings. The screen doesn't change the permission itself: it reports
 * taps through its callbacks and expects the parent to pass the new value. Its only state is a
 * hint that appears if the settings can't be opened.
 */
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
import { UnsavedReceiptNotice } from './UnsavedReceiptNotice';

/**
 * The texts also serve as React keys in the list below, so each one must be different.
 */
const privacyNotes: { icon: IconName; text: string }[] = [
  { icon: 'camera-outline', text: 'Chỉ bật khi bạn bấm chụp' },
  { icon: 'lock-outline', text: 'Ảnh hoá đơn lưu riêng trên máy' },
  { icon: 'shimmer', text: 'Đọc trên máy, không cần mạng' },
];

interface CameraPermissionScreenProps {
  /** Null while the permission is being loaded. */
  permission: CameraPermission | null;
  /**
   * Offered only while `canAskAgain` is true. Otherwise the button for the settings takes its
   * place.
   */
  onRequestPermission: () => void;
  /**
   * Called by both the back arrow and the 'Để sau' button, so the two must mean the same to the
   * parent.
   */
  onCancel: () => void;
  /**
   * The way forward without a camera. It is offered whether or not the permission can still be
   * requested.
   */
  onManual: () => void;
}

/** Asks the user for permission to use the camera. */
export function CameraPermissionScreen({
  permission,
  onRequestPermission,
  onCancel,
  onManual,
}: CameraPermissionScreenProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  // Null shows the normal explanation. Once set, the hint replaces it for as long as the screen
  // stays mounted. The text is a polite live region, so screen readers can announce the change.
  const [settingsHint, setSettingsHint] = useState<string | null>(null);
  // This early return must stay below the hooks, because React needs the same hooks in the same
  // order on each render.
  if (!permission) {
    // Shows only a spinner, because the permission is usually loaded very quickly.
    return (
      <View style={styles.loading}>
        <ActivityIndicator color={colors.primary} accessibilityLabel="Đang chuẩn bị camera" />
      </View>
    );
  }
  // The header and the buttons stay outside the scroll view, so they remain reachable if large
  // text makes the explanation longer than the screen.
  return (
    <SafeAreaView style={styles.screen}>
      <View style={styles.header}>
        <IconButton icon="arrow-left" label="Quay lại" variant="surface" onPress={onCancel} />
        <TandryText accessibilityRole="header" style={styles.heading}>
          Chụp hoá đơn
        </TandryText>
      </View>
      <TandryScrollView contentContainerStyle={styles.content}>
        <UnsavedReceiptNotice />
        <View style={styles.illustration}>
          <PaperArt id="receiptV2" style={styles.art} />
          <View style={styles.badge}>
            <AppIcon name="camera-outline" size={24} color={colors.onCamera} />
          </View>
        </View>
        <TandryText style={styles.title}>Cho TanDry dùng camera</TandryText>
        <TandryText accessibilityLiveRegion="polite" style={styles.explanation}>
          {settingsHint ?? 'Chụp hoá đơn, TanDry tự đọc tổng tiền và ngày. Bạn luôn xem lại trước khi lưu.'}
        </TandryText>
        <View style={styles.card}>
          {privacyNotes.map(({ icon, text }) => (
            <View key={text} style={styles.note}>
              <View style={styles.noteIcon}>
                <AppIcon name={icon} size={20} color={colors.primary} />
              </View>
              <TandryText style={styles.noteText}>{text}</TandryText>
            </View>
          ))}
        </View>
      </TandryScrollView>
      <View style={styles.actions}>
        {permission.canAskAgain ? (
          <FigmaButton label="Cho phép dùng camera" fullWidth onPress={onRequestPermission} />
        ) : (
          <FigmaButton
            label="Mở Cài đặt thiết bị"
            fullWidth
            onPress={() => {
              // The app can't open the settings of a browser, so it shows a hint instead.
              openAppSettings().catch(() =>
                setSettingsHint('Hãy cho phép camera trong cài đặt của trình duyệt rồi quay lại đây.'),
              );
            }}
          />
        )}
        <View style={styles.otherActions}>
          <FigmaButton label="Nhập thủ công" variant="text" onPress={onManual} />
          <FigmaButton label="Để sau" variant="text" onPress={onCancel} />
        </View>
      </View>
    </SafeAreaView>
  );
}

/**
 * Colors come in as a parameter, so the styles follow the current palette. The round shapes depend
 * on a radius of half the size: 190 and 95 for the illustration, 52 and 26 for the badge. The
 * border of the badge has the color of the screen, which makes it look cut out of the circle.
 * `flexGrow` centers short content and still lets long content scroll. A specific padding
 * overrides the general one, so the header has 20 on three sides and 8 at the bottom.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    loading: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: colors.canvas },
    screen: { flex: 1, backgroundColor: colors.canvas },
    header: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 20, paddingBottom: 8 },
    heading: { ...figmaType.titleSection, color: colors.text },
    content: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: 12 },
    illustration: {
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
    explanation: { ...figmaType.bodySmall, maxWidth: 300, color: colors.muted, textAlign: 'center' },
    card: {
      alignSelf: 'stretch',
      gap: 14,
      marginTop: 12,
      padding: 18,
      borderRadius: figmaRadii.receipt,
      backgroundColor: colors.paper,
      ...figmaShadow('paper'),
    },
    note: { flexDirection: 'row', alignItems: 'center', gap: 12 },
    noteIcon: {
      width: 36,
      height: 36,
      borderRadius: 12,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: colors.elevated,
    },
    noteText: { ...figmaType.bodyStrong, flex: 1, color: colors.text },
    actions: { gap: 4, padding: 20, paddingTop: 8 },
    otherActions: { flexDirection: 'row', justifyContent: 'center', gap: 8 },
  });
