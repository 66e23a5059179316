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
import type { ReceiptCapture } from '../useReceiptCapture';
import { ReviewSheet } from './ReviewForm';

/** What was read, for the person to check before it becomes a transaction. */
export function ReviewView({ capture }: { capture: ReceiptCapture }) {
  const { styles } = useMobileStyles(makeStyles);
  const page = useRef<ScrollView>(null);
  const { review, busy } = capture;
  useEffect(() => announce('Đã đọc xong hoá đơn.'), []);
  return (
    <SafeAreaView style={styles.screen}>
      <TandryScrollView ref={page} style={styles.page} contentContainerStyle={styles.content}>
        <TopAppBar title="Kiểm tra hoá đơn" readFirst onBack={capture.leave} style={styles.bar} />
        {review.currencyWarning ? (
          <TandryText accessibilityRole="alert" style={styles.warning}>
            {review.currencyWarning}
          </TandryText>
        ) : null}
        <Intro capture={capture} />
        <ReviewSheet capture={capture} />
        <View style={styles.others}>
          <FigmaButton
            label="Chụp lại"
            icon="camera-outline"
            variant="secondary"
            disabled={busy}
            onPress={capture.takeAnother}
            style={styles.other}
          />
          <FigmaButton
            label="Chọn từ thư viện"
            icon="image-outline"
            variant="secondary"
            disabled={busy}
            busy={capture.picking}
            onPress={capture.pickFromGallery}
            style={styles.other}
          />
        </View>
        {capture.photoOptional ? <AttachPhoto capture={capture} /> : null}
      </TandryScrollView>
      <View style={styles.footer}>
        <ContinueButton
          disabled={busy || review.currencyWarning !== null}
          busy={busy}
          onPress={async () => {
            // What has to be put right is said at the top.
            if (!(await capture.continueToTransaction())) page.current?.scrollTo({ y: 0, animated: true });
          }}
        />
      </View>
    </SafeAreaView>
  );
}

function Intro({ capture: { review, message } }: { capture: ReceiptCapture }) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const withAi = review.provider === 'gemini';
  const checks = [review.currencyWarning !== null, !review.hasDate, review.needsReview].filter(
    Boolean,
  ).length;
  // The list of items shows by itself that they don't add up.
  const doubt = message === itemsMismatchReason ? null : message;
  return (
    <>
      {checks > 0 ? <Chip tone="warning" label={`${checks} thông tin cần kiểm tra`} /> : null}
      {doubt ? (
        <Notice tone="warning" title="Cần xem lại" body={doubt} liveRegion="polite" />
      ) : withAi ? (
        <Notice tone="info" title="Đã đọc kỹ bằng AI" body="Xem lại một lượt trước khi lưu nhé." />
      ) : (
        <TandryText style={styles.muted}>TanDry đã đọc xong. Xem lại một lượt trước khi lưu nhé.</TandryText>
      )}
      {doubt && withAi ? (
        <View style={styles.withAi}>
          <AppIcon name="shimmer" size={16} color={colors.primary} />
          <TandryText style={styles.muted}>Đã đọc kỹ bằng AI.</TandryText>
        </View>
      ) : null}
    </>
  );
}

function AttachPhoto({ capture: { attachPhoto, toggleAttachPhoto } }: { capture: ReceiptCapture }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <AccessiblePressable
      accessibilityRole="checkbox"
      accessibilityLabel="Đính kèm ảnh hóa đơn vào giao dịch"
      accessibilityState={{ checked: attachPhoto }}
      onPress={toggleAttachPhoto}
      style={styles.attach}
    >
      <View style={[styles.box, attachPhoto && styles.checkedBox]}>
        {attachPhoto ? <TandryText style={styles.tick}>✓</TandryText> : null}
      </View>
      <View style={styles.words}>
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
      style={[styles.continue, disabled && styles.resting]}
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
    withAi: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    others: { flexDirection: 'row', gap: 10 },
    other: { flex: 1, paddingHorizontal: 10 },

    attach: { flexDirection: 'row', alignItems: 'center', gap: 12 },
    box: {
      width: 24,
      height: 24,
      borderRadius: 8,
      borderWidth: 1.5,
      borderColor: colors.controlBorder,
      alignItems: 'center',
      justifyContent: 'center',
    },
    checkedBox: { borderColor: colors.primary, backgroundColor: colors.primary },
    tick: { ...figmaType.captionStrong, color: colors.onPrimary },
    words: { flex: 1 },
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
    resting: { opacity: 0.5 },
  });
