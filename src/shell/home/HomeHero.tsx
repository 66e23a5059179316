import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { figmaShadow } from '@/src/design/figmaShadow';
import { fitFontSize } from '@/src/design/fitFontSize';
import { maxIllustrationScale, useIllustrationScale } from '@/src/design/illustrationScale';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptEdge } from '@/src/design/ReceiptSheet';
import { Skeleton } from '@/src/design/Skeleton';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType } from '@/src/design/tokens';

/** The text on the small receipt that shows today's expenses. */
export interface HomeHeroStub {
  kind: 'default' | 'empty' | 'hidden';
  title: string;
  amount?: string;
  hint?: string;
}

interface HomeHeroProps {
  label: string;
  /** The balance as text. It has one line for each currency. */
  balance: string;
  lines?: number;
  isBalanceHidden: boolean;
  /** Shows or hides the balance. Missing until the profile is loaded. */
  onToggle?: () => void;
  toggleLabel: string;
  wallets?: string;
  onWallets?: () => void;
  /** The text about today's expenses, or null until they are loaded. */
  stub: HomeHeroStub | null;
}

const maxColumnWidth = 720;
/** The balance must not cover the margins and the picture, which have this width. */
const marginAndPictureWidth = 2 * 20 + 20 + 84;

/** Shows the total balance and today's expenses. */
export function HomeHero({
  label,
  balance,
  lines = 1,
  isBalanceHidden,
  onToggle,
  toggleLabel,
  wallets,
  onWallets,
  stub,
}: HomeHeroProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { width, fontScale } = useWindowDimensions();
  const maxBalanceWidth = (Math.min(width, maxColumnWidth) - marginAndPictureWidth) / fontScale;
  const fontSize = fitFontSize(balance, figmaType.amountHero.fontSize, maxBalanceWidth);
  return (
    <PouchCard
      balanceTextLineCount={lines}
      stub={
        stub ? (
          <>
            <TandryText
              numberOfLines={1}
              maxFontSizeMultiplier={maxIllustrationScale}
              style={styles.stubTitle}
            >
              {stub.title.toUpperCase()}
            </TandryText>
            {stub.kind === 'empty' ? (
              <TandryText numberOfLines={1} maxFontSizeMultiplier={maxIllustrationScale} style={styles.hint}>
                {stub.hint}
              </TandryText>
            ) : (
              <TandryText
                numberOfLines={1}
                adjustsFontSizeToFit
                maxFontSizeMultiplier={maxIllustrationScale}
                style={[styles.todayAmount, stub.kind === 'hidden' && styles.hiddenAmount]}
              >
                {stub.kind === 'hidden' ? '••••••' : stub.amount}
              </TandryText>
            )}
          </>
        ) : (
          <TodayReceiptSkeleton />
        )
      }
    >
      <View style={styles.headerRow}>
        <TandryText style={styles.label}>{label}</TandryText>
        <AccessiblePressable
          onPress={onToggle}
          disabled={!onToggle}
          accessibilityLabel={toggleLabel}
          style={styles.visibilityButton}
        >
          <AppIcon
            name={isBalanceHidden ? 'eye-off-outline' : 'eye-outline'}
            size={18}
            color={colors.onCamera}
          />
        </AccessiblePressable>
        <View style={styles.spacer} />
        {wallets && onWallets ? (
          <AccessiblePressable onPress={onWallets} style={styles.wallets}>
            <TandryText style={styles.walletsLabel}>{wallets}</TandryText>
            <AppIcon name="chevron-right" size={16} color={colors.onCamera} />
          </AccessiblePressable>
        ) : null}
      </View>
      <TandryText
        numberOfLines={lines}
        adjustsFontSizeToFit
        minimumFontScale={0.6}
        style={[styles.balance, { fontSize, lineHeight: Math.ceil(fontSize * 1.24) }]}
      >
        {balance}
      </TandryText>
    </PouchCard>
  );
}

export function HomeHeroSkeleton({ label }: { label: string }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <PouchCard balanceTextLineCount={1} stub={<TodayReceiptSkeleton />}>
      <View style={styles.headerRow}>
        <TandryText style={styles.label}>{label}</TandryText>
        <View style={styles.spacer} />
        <Skeleton tone="onDark" width={46} height={24} />
      </View>
      <Skeleton tone="onDark" width={160} height={28} />
    </PouchCard>
  );
}

const TodayReceiptSkeleton = () => (
  <>
    <Skeleton width={100} height={8} />
    <Skeleton width={72} height={14} />
  </>
);

function PouchCard({
  balanceTextLineCount,
  stub,
  children,
}: {
  balanceTextLineCount: number;
  stub: ReactNode;
  children: ReactNode;
}) {
  const { styles } = useMobileStyles(makeStyles);
  const illustrationScale = useIllustrationScale();
  const extraHeight = 40 * (balanceTextLineCount - 1);
  return (
    <View style={{ minHeight: 180 + extraHeight, paddingTop: 60 * illustrationScale }}>
      <View style={[styles.stub, { width: 170 * illustrationScale }]}>
        <ReceiptEdge direction="top" />
        {stub}
      </View>
      <View style={[styles.pouch, { minHeight: 108 + extraHeight }]}>
        <View aria-hidden style={styles.stitch} />
        {children}
      </View>
      <PaperArt id="bloom" style={styles.flower} />
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    stub: {
      position: 'absolute',
      top: 10,
      right: 16,
      height: 100,
      gap: 2,
      paddingTop: 8,
      paddingHorizontal: 14,
      backgroundColor: colors.paper,
      transform: [{ rotate: '5deg' }],
      pointerEvents: 'none',
      ...figmaShadow('stub'),
    },
    stubTitle: { ...figmaType.overline, color: colors.muted },
    todayAmount: { ...figmaType.amountRow, color: colors.expense, fontVariant: ['tabular-nums'] },
    hiddenAmount: { color: colors.muted },
    hint: { ...figmaType.bodySmall, color: colors.muted },

    pouch: {
      paddingTop: 6,
      paddingBottom: 14,
      paddingHorizontal: 20,
      borderRadius: figmaRadii.pouch,
      borderBottomLeftRadius: figmaRadii.pouchCorner,
      backgroundColor: colors.camera,
    },
    stitch: {
      ...StyleSheet.absoluteFill,
      margin: 6,
      borderWidth: 1,
      borderStyle: 'dashed',
      borderColor: colors.onCamera,
      borderRadius: figmaRadii.pouch - 6,
      borderBottomLeftRadius: figmaRadii.pouchCorner - 6,
      opacity: 0.35,
      pointerEvents: 'none',
    },
    // The row always has the same height, even if the button isn't visible yet.
    headerRow: { flexDirection: 'row', alignItems: 'center', minHeight: 44 },
    label: { ...figmaType.bodySmall, color: colors.onCamera },
    visibilityButton: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
    spacer: { flex: 1 },
    wallets: {
      minHeight: 44,
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'flex-end',
      gap: 2,
    },
    walletsLabel: { ...figmaType.captionStrong, color: colors.onCamera },
    balance: { ...figmaType.amountHero, color: colors.onCamera, fontVariant: ['tabular-nums'] },
    flower: {
      position: 'absolute',
      right: -12,
      bottom: 0,
      width: 100,
      height: 84,
      pointerEvents: 'none',
    },
  });
