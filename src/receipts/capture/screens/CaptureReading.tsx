/*
 * Shows a still picture of a receipt being scanned while the real work happens elsewhere. It holds
 * no state and knows nothing about progress: the parent decides when it appears and disappears,
 * and the only thing that it reports back is a cancel. `CaptureReading` lays out the screen, and
 * `ScanIllustration` draws the paper from plain views and describes it to screen readers.
 */
import { StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import { figmaShadow } from '@/src/design/figmaShadow';
import { IconButton } from '@/src/design/IconButton';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptEdge } from '@/src/design/ReceiptSheet';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType } from '@/src/design/tokens';

interface CaptureReadingProps {
  /**
   * Called by the back arrow and by 'Huỷ và nhập tay'. This component doesn't stop the reading
   * itself, so the parent has to do that here.
   */
  onCancel: () => void;
  /** The text that screen readers read aloud. */
  statusLabel?: string;
}

/** Shown while a receipt photo is being read and stored. */
export function CaptureReading({ onCancel, statusLabel = 'Đang đọc hóa đơn…' }: CaptureReadingProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <SafeAreaView style={styles.screen}>
      <View accessibilityLiveRegion="polite" style={styles.header}>
        <IconButton icon="arrow-left" label="Quay lại" variant="surface" onPress={onCancel} />
        <TandryText accessibilityRole="header" style={styles.heading}>
          Đang đọc hoá đơn
        </TandryText>
      </View>
      <View style={styles.middle}>
        <ScanIllustration label={statusLabel} />
        <TandryText style={styles.title}>TanDry đang đọc hoá đơn</TandryText>
        <TandryText style={styles.hint}>Thường mất vài giây. Đọc trên máy nên không cần mạng.</TandryText>
      </View>
      <FigmaButton label="Huỷ và nhập tay" variant="text" onPress={onCancel} style={styles.cancel} />
    </SafeAreaView>
  );
}

/**
 * Widths of the gray bars that stand for printed lines. They are also used as React keys, so no
 * width may occur twice. The paper leaves 240 - 2 × 24 = 192 for them, so the widest bar of 190
 * just fits.
 */
const illustrationLineWidths = [110, 180, 150, 190, 120, 170, 140];

function ScanIllustration({ label }: { label: string }) {
  const { colors, styles } = useMobileStyles(makeStyles);
  // `accessible` groups the picture into one element, so screen readers read `label` instead of
  // the badge text inside it.
  return (
    <View accessible accessibilityRole="image" accessibilityLabel={label} style={styles.illustration}>
      <View style={styles.paper}>
        {illustrationLineWidths.map((width) => (
          <View key={width} style={[styles.line, { width }]} />
        ))}
        <View style={styles.total}>
          <View style={[styles.line, styles.totalLabel]} />
          <View style={[styles.line, styles.totalAmount]} />
        </View>
        <ReceiptEdge direction="bottom" />
      </View>
      <View style={styles.scanLine} />
      <View style={styles.statusBadge}>
        <AppIcon name="shimmer" size={16} color={colors.onCamera} />
        <TandryText style={styles.statusText}>Đang tìm tổng tiền…</TandryText>
      </View>
    </View>
  );
}

/**
 * The scan line and the badge are positioned absolutely, so they lie over the paper without moving
 * it. The line is placed 118 from the top of an illustration with a fixed height of 330, so the
 * two numbers belong together. The glow appends '80' to the primary color as its opacity, about
 * half (128 of 255), which requires a color in the form of six hex digits. In the total row, the
 * bars of 70 and 56 leave 66 of the 192 free between them.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    screen: { flex: 1, backgroundColor: colors.canvas },
    header: { flexDirection: 'row', alignItems: 'center', gap: 12, padding: 20 },
    heading: { ...figmaType.titleSection, color: colors.text },
    middle: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 8, paddingHorizontal: 20 },
    title: { ...figmaType.display, marginTop: 16, color: colors.text, textAlign: 'center' },
    hint: { ...figmaType.bodySmall, color: colors.muted, textAlign: 'center' },
    cancel: { alignSelf: 'center', marginBottom: 20 },

    illustration: { alignSelf: 'stretch', alignItems: 'center', justifyContent: 'center', height: 330 },
    paper: {
      width: 240,
      gap: 16,
      padding: 24,
      paddingBottom: 28,
      borderTopLeftRadius: figmaRadii.receipt,
      borderTopRightRadius: figmaRadii.receipt,
      backgroundColor: colors.paper,
      transform: [{ rotate: '2deg' }],
      ...figmaShadow('paper'),
    },
    line: { height: 8, borderRadius: 4, backgroundColor: colors.elevated },
    total: { flexDirection: 'row', justifyContent: 'space-between', marginTop: 8 },
    totalLabel: { width: 70, backgroundColor: colors.border },
    totalAmount: { width: 56, backgroundColor: colors.pocketCoral },
    scanLine: {
      position: 'absolute',
      top: 118,
      left: 20,
      right: 20,
      height: 4,
      borderRadius: 2,
      backgroundColor: colors.primary,
      boxShadow: [
        { offsetX: 0, offsetY: 0, blurRadius: 16, spreadDistance: 2, color: `${colors.primary}80` },
      ],
    },
    statusBadge: {
      position: 'absolute',
      right: 12,
      bottom: 12,
      flexDirection: 'row',
      alignItems: 'center',
      gap: 6,
      paddingVertical: 8,
      paddingHorizontal: 14,
      borderRadius: figmaRadii.pill,
      backgroundColor: colors.camera,
      transform: [{ rotate: '-3deg' }],
    },
    statusText: { ...figmaType.captionStrong, color: colors.onCamera },
  });
