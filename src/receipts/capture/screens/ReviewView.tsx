import { useEffect, useRef } from 'react';
import { ActivityIndicator, type ScrollView, StyleSheet, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { Chip } from '@/src/design/Chip';
import { FigmaButton } from '@/src/design/FigmaButton';
import { Notice } from '@/src/design/Notice';
import type { MobileColors } from '@/src/design/palettes';
import { TandryScrollView } from '@/src/design/TandryScrollView';
import { TandryText } from '@/src/design/TandryText';
import { TopAppBar } from '@/src/design/TopAppBar';
import { figmaRadii, figmaType, paperControl } from '@/src/design/tokens';
import { announce } from '@/src/platform/screenReader';
import { itemsMismatchReason } from '../aiDraft';
import type { CaptureControls } from '../useReceiptCapture';
import { ReviewForm } from './ReviewForm';

/** Lets the user check the values that were read from a receipt, before a transaction is created. */
export function ReviewView({ captureControls }: { captureControls: CaptureControls }) {
  const { styles } = useMobileStyles(makeStyles);
  const scrollView = useRef<ScrollView>(null);
  const { review, busy } = captureControls;
  useEffect(() => announce('Đã đọc xong hoá đơn.'), []);
  return (
    <SafeAreaView style={styles.screen}>
      <TandryScrollView ref={scrollView} style={styles.page} contentContainerStyle={styles.content}>
        <TopAppBar
          title="Kiểm tra hoá đơn"
          announceTitle
          onBack={captureControls.goBack}
          style={styles.bar}
        />
        {review.currencyWarning ? (
          <TandryText accessibilityRole="alert" style={styles.warning}>
            {review.currencyWarning}
          </TandryText>
        ) : null}
        <ReviewSummary captureControls={captureControls} />
        <ReviewForm captureControls={captureControls} />
        <View style={styles.photoButtons}>
          <FigmaButton
            label="Chụp lại"
            icon="camera-outline"
            variant="secondary"
            disabled={busy}
            onPress={captureControls.openCamera}
            style={styles.photoButton}
          />
          <FigmaButton
            label="Chọn từ thư viện"
            icon="image-outline"
            variant="secondary"
            disabled={busy}
            busy={captureControls.isPickingPhoto}
            onPress={captureControls.pickFromGallery}
            style={styles.photoButton}
          />
        </View>
        {captureControls.isPhotoOptional ? <AttachPhotoCheckbox captureControls={captureControls} /> : null}
      </TandryScrollView>
      <View style={styles.footer}>
        <ContinueButton
          disabled={busy || review.currencyWarning !== null}
          busy={busy}
          onPress={async () => {
            // Scrolls to the top of the page, because the error message is there.
            if (!(await captureControls.continueToTransaction()))
              scrollView.current?.scrollTo({ y: 0, animated: true });
          }}
        />
      </View>
    </SafeAreaView>
  );
}

function ReviewSummary({ captureControls: { review, message } }: { captureControls: CaptureControls }) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const isReadByAi = review.provider === 'gemini';
  const warningCount = [review.currencyWarning !== null, !review.hasDate, review.needsReview].filter(
    Boolean,
  ).length;
  // Hides this warning, because the list of items already shows it.
  const warning = message === itemsMismatchReason ? null : message;
  return (
    <>
      {warningCount > 0 ? <Chip tone="warning" label={`${warningCount} thông tin cần kiểm tra`} /> : null}
      {warning ? (
        <Notice tone="warning" title="Cần xem lại" body={warning} liveRegion="polite" />
      ) : isReadByAi ? (
        <Notice tone="info" title="Đã đọc kỹ bằng AI" body="Xem lại một lượt trước khi lưu nhé." />
      ) : (
        <TandryText style={styles.muted}>TanDry đã đọc xong. Xem lại một lượt trước khi lưu nhé.</TandryText>
      )}
      {warning && isReadByAi ? (
        <View style={styles.aiNote}>
          <AppIcon name="shimmer" size={16} color={colors.primary} />
          <TandryText style={styles.muted}>Đã đọc kỹ bằng AI.</TandryText>
        </View>
      ) : null}
    </>
  );
}

function AttachPhotoCheckbox({
  captureControls: { isPhotoAttached, toggleAttachPhoto },
}: {
  captureControls: CaptureControls;
}) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <AccessiblePressable
      accessibilityRole="checkbox"
      accessibilityLabel="Đính kèm ảnh hóa đơn vào giao dịch"
      accessibilityState={{ checked: isPhotoAttached }}
      onPress={toggleAttachPhoto}
      style={styles.attach}
    >
      <View style={[styles.checkbox, isPhotoAttached && styles.checkedCheckbox]}>
        {isPhotoAttached ? <TandryText style={styles.checkMark}>✓</TandryText> : null}
      </View>
      <View style={styles.texts}>
        <TandryText style={styles.attachText}>Đính kèm ảnh vào giao dịch</TandryText>
        <TandryText style={styles.muted}>Chỉ tải ảnh khi bạn lưu giao dịch.</TandryText>
      </View>
    </AccessiblePressable>
  );
}

interface ContinueButtonProps {
  disabled: boolean;
  busy: boolean;
  onPress: () => void;
}

function ContinueButton({ disabled, busy, onPress }: ContinueButtonProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  return (
    <AccessiblePressable
      accessibilityState={{ busy }}
      disabled={disabled}
      onPress={onPress}
      style={[styles.continue, disabled && styles.disabled]}
    >
      {busy ? (
        <ActivityIndicator color={colors.onPrimary} accessibilityLabel="Đang chuẩn bị giao dịch từ hóa đơn" />
      ) : (
        <TandryText style={styles.continueText}>Kiểm tra và tạo giao dịch</TandryText>
      )}
    </AccessiblePressable>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    screen: { flex: 1, backgroundColor: colors.canvas },
    page: { flex: 1 },
    content: { gap: 16 },
    bar: { marginBottom: 0 },
    warning: { ...figmaType.bodySmall, color: colors.warning },
    muted: { ...figmaType.bodySmall, color: colors.muted },
    aiNote: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    photoButtons: { flexDirection: 'row', gap: 10 },
    photoButton: { flex: 1, paddingHorizontal: 10 },

    attach: { flexDirection: 'row', alignItems: 'center', gap: 12 },
    checkbox: {
      width: 24,
      height: 24,
      borderRadius: 8,
      borderWidth: 1.5,
      borderColor: colors.controlBorder,
      alignItems: 'center',
      justifyContent: 'center',
    },
    checkedCheckbox: { borderColor: colors.primary, backgroundColor: colors.primary },
    checkMark: { ...figmaType.captionStrong, color: colors.onPrimary },
    texts: { flex: 1 },
    attachText: { ...figmaType.bodyStrong, color: colors.text },

    footer: { paddingVertical: 12, paddingHorizontal: 20 },
    continue: {
      alignItems: 'center',
      justifyContent: 'center',
      minHeight: paperControl.height,
      paddingVertical: 8,
      paddingHorizontal: 20,
      borderRadius: figmaRadii.button,
      backgroundColor: colors.primary,
    },
    continueText: { ...figmaType.button, color: colors.onPrimary, textAlign: 'center' },
    disabled: { opacity: 0.5 },
  });
