import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { figmaShadow } from '@/src/design/figmaShadow';
import { fitFontSize } from '@/src/design/fitFontSize';
import { maxPaperScale, usePaperScale } from '@/src/design/illustrationScale';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptEdge } from '@/src/design/ReceiptSheet';
import { Skeleton } from '@/src/design/Skeleton';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType } from '@/src/design/tokens';

/** What the little receipt in the pouch says about today. */
export interface HomeHeroStub {
  kind: 'default' | 'empty' | 'hidden';
  title: string;
  amount?: string;
  hint?: string;
}

interface HomeHeroProps {
  label: string;
  /** One line a currency. */
  balance: string;
  lines?: number;
  hidden: boolean;
  /** Missing while there is nobody yet to remember the choice. */
  onToggle?: () => void;
  toggleLabel: string;
  wallets?: string;
  onWallets?: () => void;
  /** Null while today is not known. */
  stub: HomeHeroStub | null;
}

const widestColumn = 720;
/** The margins of screen and pouch, and the flower. */
const besideBalance = 2 * 20 + 20 + 84;

/** The pouch with all the money in it, and today's receipt sticking out. */
export function HomeHero({
  label,
  balance,
  lines = 1,
  hidden,
  onToggle,
  toggleLabel,
  wallets,
  onWallets,
  stub,
}: HomeHeroProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { width, fontScale } = useWindowDimensions();
  const room = (Math.min(width, widestColumn) - besideBalance) / fontScale;
  const fontSize = fitFontSize(balance, figmaType.amountHero.fontSize, room);
  return (
    <Pouch
      lines={lines}
      stub={
        stub ? (
          <>
            <TandryText numberOfLines={1} maxFontSizeMultiplier={maxPaperScale} style={styles.stubTitle}>
              {stub.title.toUpperCase()}
            </TandryText>
            {stub.kind === 'empty' ? (
              <TandryText numberOfLines={1} maxFontSizeMultiplier={maxPaperScale} style={styles.hint}>
                {stub.hint}
              </TandryText>
            ) : (
              <TandryText
                numberOfLines={1}
                adjustsFontSizeToFit
                maxFontSizeMultiplier={maxPaperScale}
                style={[styles.today, stub.kind === 'hidden' && styles.hidden]}
              >
                {stub.kind === 'hidden' ? '••••••' : stub.amount}
              </TandryText>
            )}
          </>
        ) : (
          <WaitingStub />
        )
      }
    >
      <View style={styles.head}>
        <TandryText style={styles.label}>{label}</TandryText>
        <AccessiblePressable
          onPress={onToggle}
          disabled={!onToggle}
          accessibilityLabel={toggleLabel}
          style={styles.eye}
        >
          <AppIcon name={hidden ? 'eye-off-outline' : 'eye-outline'} size={18} color={colors.onCamera} />
        </AccessiblePressable>
        <View style={styles.space} />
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
    </Pouch>
  );
}

export function HomeHeroSkeleton({ label }: { label: string }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <Pouch lines={1} stub={<WaitingStub />}>
      <View style={styles.head}>
        <TandryText style={styles.label}>{label}</TandryText>
        <View style={styles.space} />
        <Skeleton tone="onDark" width={46} height={24} />
      </View>
      <Skeleton tone="onDark" width={160} height={28} />
    </Pouch>
  );
}

const WaitingStub = () => (
  <>
    <Skeleton width={100} height={8} />
    <Skeleton width={72} height={14} />
  </>
);

function Pouch({ lines, stub, children }: { lines: number; stub: ReactNode; children: ReactNode }) {
  const { styles } = useMobileStyles(makeStyles);
  const growth = usePaperScale();
  const extra = 40 * (lines - 1);
  return (
    <View style={{ minHeight: 180 + extra, paddingTop: 60 * growth }}>
      <View style={[styles.stub, { width: 170 * growth }]}>
        <ReceiptEdge direction="top" />
        {stub}
      </View>
      <View style={[styles.pouch, { minHeight: 108 + extra }]}>
        <View aria-hidden style={styles.stitch} />
        {children}
      </View>
      <PaperArt id="bloom" style={styles.bloom} />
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
    today: { ...figmaType.amountRow, color: colors.expense, fontVariant: ['tabular-nums'] },
    hidden: { color: colors.muted },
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
    // As high as the eye, which comes with the balance.
    head: { flexDirection: 'row', alignItems: 'center', minHeight: 44 },
    label: { ...figmaType.bodySmall, color: colors.onCamera },
    eye: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
    space: { flex: 1 },
    wallets: {
      minHeight: 44,
      flexDirection: 'row',
      alignItems: 'center',
      justifyContent: 'flex-end',
      gap: 2,
    },
    walletsLabel: { ...figmaType.captionStrong, color: colors.onCamera },
    balance: { ...figmaType.amountHero, color: colors.onCamera, fontVariant: ['tabular-nums'] },
    bloom: {
      position: 'absolute',
      right: -12,
      bottom: 0,
      width: 100,
      height: 84,
      pointerEvents: 'none',
    },
  });
