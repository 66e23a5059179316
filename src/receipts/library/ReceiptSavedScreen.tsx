import { Redirect, useLocalSearchParams, useRouter } from 'expo-router';
import { StyleSheet, View } from 'react-native';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { FigmaButton } from '@/src/design/FigmaButton';
import { figmaShadow } from '@/src/design/figmaShadow';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptDivider, ReceiptEdge } from '@/src/design/ReceiptSheet';
import { routes } from '@/src/design/routes';
import { TandryScreen } from '@/src/design/TandryScreen';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType } from '@/src/design/tokens';
import { requireOwner } from '@/src/session/requireOwner';
import { useAuth } from '@/src/session/useAuth';
import { receiptHome } from '../finishReceiptFlow';

/** Tells the user that the receipt was saved as a transaction. */
export const ReceiptSavedScreen = requireOwner(function ReceiptSavedScreen() {
  const { styles } = useMobileStyles(makeStyles);
  const { localMode } = useAuth();
  const { transactionId, month = '' } = useLocalSearchParams<{ transactionId?: string; month?: string }>();
  const router = useRouter();
  if (!transactionId) return <Redirect href={routes.home} />;

  const savedLocation = localMode ? 'trên thiết bị' : 'vào tài khoản';
  return (
    <TandryScreen>
      <TandryText accessibilityRole="header" style={styles.heading}>
        Chụp hoá đơn
      </TandryText>
      <ReceiptPocketIllustration />
      <TandryText accessibilityRole="header" style={styles.title}>
        Đã cất vào túi!
      </TandryText>
      <TandryText style={styles.explanation}>
        {`Giao dịch và ảnh hóa đơn đã được lưu ${savedLocation}. Bạn có thể xem lại ảnh trong lịch hóa đơn.`}
      </TandryText>
      <View style={styles.actions}>
        <FigmaButton
          fullWidth
          label="Xem giao dịch"
          onPress={() => router.replace(routes.transaction(transactionId))}
        />
        <FigmaButton
          fullWidth
          variant="outline"
          icon="camera-outline"
          label="Quét tiếp"
          onPress={() => router.replace(routes.capture)}
        />
        <FigmaButton
          variant="text"
          size="medium"
          label="Về màn hình chính"
          onPress={() => router.dismissTo(receiptHome(month))}
        />
      </View>
    </TandryScreen>
  );
});

/** An illustration of a receipt in a pocket. */
function ReceiptPocketIllustration() {
  const { colors, styles } = useMobileStyles(makeStyles);
  return (
    <View aria-hidden style={styles.illustration}>
      <View style={styles.receipt}>
        <ReceiptEdge direction="top" />
        <View style={[styles.line, styles.shopName]} />
        <ReceiptDivider />
        <View style={styles.line} />
        <View style={[styles.line, styles.shortLine]} />
      </View>
      <View style={styles.pocket}>
        <View style={styles.stitches} />
      </View>
      <View style={styles.badge}>
        <AppIcon name="check" size={26} color={colors.canvas} />
      </View>
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    heading: { ...figmaType.titleSection, color: colors.text, textAlign: 'center', paddingVertical: 9 },
    title: { ...figmaType.display, color: colors.text, textAlign: 'center' },
    explanation: {
      ...figmaType.bodyStrong,
      alignSelf: 'center',
      maxWidth: 320,
      marginTop: 8,
      color: colors.muted,
      textAlign: 'center',
    },
    actions: { alignItems: 'center', gap: 12, marginTop: 40 },

    illustration: { alignSelf: 'center', alignItems: 'center', width: 208, marginTop: 72, marginBottom: 44 },
    receipt: {
      width: 132,
      height: 150,
      gap: 14,
      paddingTop: 26,
      paddingHorizontal: 18,
      backgroundColor: colors.paper,
      transform: [{ rotate: '-5deg' }],
      ...figmaShadow('stub'),
    },
    line: { height: 7, borderRadius: 4, backgroundColor: colors.elevated },
    shopName: { alignSelf: 'center', width: '60%', height: 9, backgroundColor: colors.pocketLilac },
    shortLine: { width: '70%' },
    pocket: {
      alignSelf: 'stretch',
      height: 112,
      marginTop: -62,
      padding: 9,
      borderRadius: figmaRadii.pouch,
      borderTopLeftRadius: figmaRadii.pouchCorner,
      borderTopRightRadius: figmaRadii.pouchCorner,
      backgroundColor: colors.pocketCoral,
      ...figmaShadow('paper'),
    },
    stitches: {
      flex: 1,
      borderWidth: 1.5,
      borderStyle: 'dashed',
      borderColor: colors.paper,
      borderRadius: figmaRadii.pouch - 9,
      borderTopLeftRadius: figmaRadii.pouchCorner - 7,
      borderTopRightRadius: figmaRadii.pouchCorner - 7,
    },
    badge: {
      position: 'absolute',
      right: -10,
      bottom: -12,
      width: 52,
      height: 52,
      borderRadius: 26,
      alignItems: 'center',
      justifyContent: 'center',
      borderWidth: 3,
      borderColor: colors.canvas,
      backgroundColor: colors.success,
    },
  });
