import { StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import { Overline } from '@/src/design/Overline';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptSheet } from '@/src/design/ReceiptSheet';
import { TandryScrollView } from '@/src/design/TandryScrollView';
import { TandryText } from '@/src/design/TandryText';
import { TopAppBar } from '@/src/design/TopAppBar';
import { figmaType } from '@/src/design/tokens';
import type { CaptureControls } from '../useReceiptCapture';
import { FramedPhoto } from './FramedPhoto';

const photoTips = [
  'Đặt trọn tờ hoá đơn trong khung',
  'Đủ sáng, tránh bóng loá',
  'Giữ máy thẳng, không nghiêng',
];

/** Shown if no receipt was found in the photo. It explains how to take a better photo. */
export function RetakeView({ captureControls }: { captureControls: CaptureControls }) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { photoUri, message, review } = captureControls;
  return (
    <SafeAreaView style={styles.screen}>
      <TandryScrollView contentContainerStyle={styles.content}>
        <TopAppBar
          title="Kiểm tra hoá đơn"
          announceTitle
          onBack={captureControls.goBack}
          style={styles.bar}
        />
        <FramedPhoto uri={photoUri} size="large" label="Ảnh hóa đơn đang được kiểm tra" />
        {message ? (
          <TandryText accessibilityRole="alert" accessibilityLiveRegion="polite" style={styles.message}>
            {message}
          </TandryText>
        ) : null}
        <ReceiptSheet style={styles.tips}>
          <Overline>Mẹo chụp lại</Overline>
          {photoTips.map((tip) => (
            <View key={tip} style={styles.tip}>
              <AppIcon name="check" size={18} color={colors.success} />
              <TandryText style={styles.tipText}>{tip}</TandryText>
            </View>
          ))}
        </ReceiptSheet>
        <View style={styles.actions}>
          <FigmaButton
            label="Chụp lại"
            icon="camera-outline"
            fullWidth
            onPress={captureControls.openCamera}
          />
          <FigmaButton
            label="Chọn từ thư viện"
            icon="image-outline"
            variant="secondary"
            fullWidth
            busy={captureControls.isPickingPhoto}
            onPress={captureControls.pickFromGallery}
          />
          <FigmaButton
            label="Nhập tay thay vì chụp"
            variant="text"
            fullWidth
            onPress={captureControls.enterManually}
          />
        </View>
        {review.currencyWarning ? (
          <TandryText accessibilityRole="alert" style={styles.warning}>
            {review.currencyWarning}
          </TandryText>
        ) : null}
      </TandryScrollView>
    </SafeAreaView>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    screen: { flex: 1, backgroundColor: colors.canvas },
    content: { gap: 20 },
    bar: { marginBottom: 0 },
    message: { ...figmaType.bodyStrong, color: colors.text, textAlign: 'center' },
    tips: { gap: 12, padding: 20 },
    tip: { flexDirection: 'row', alignItems: 'center', gap: 10 },
    tipText: { ...figmaType.bodySmall, flex: 1, color: colors.text },
    actions: { gap: 10 },
    warning: { ...figmaType.bodySmall, color: colors.warning, textAlign: 'center' },
  });
