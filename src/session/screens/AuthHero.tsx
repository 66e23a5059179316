/*
 * Draws the top of a sign-in screen: the texts on the left and a decorative picture on the right.
 * The picture gives way when the user has chosen large text, so that the words get the full width.
 * Titles arrive as separate lines and are translated line by line.
 */
import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { figmaShadow } from '@/src/design/figmaShadow';
import { isTextLarge } from '@/src/design/isTextLarge';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import { ReceiptEdge } from '@/src/design/ReceiptSheet';
import { TandryText } from '@/src/design/TandryText';
import { figmaType } from '@/src/design/tokens';
import { useTranslation } from '@/src/i18n/translator';

/** The header of a sign-in screen. */
export function AuthHero({ title, subtitle }: { title: readonly string[]; subtitle: string }) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('auth');
  // Decides two things that belong together: the texts grow from 180 to the full width, and the
  // picture is left out. With just one of them, the row would be either too crowded or half empty.
  const hasLargeText = isTextLarge();
  // Each title line is its own translation key, so ['Quên', 'mật khẩu'] is looked up as two keys
  // and then joined with a line break.
  return (
    <View style={styles.hero}>
      <View style={[styles.texts, hasLargeText && styles.fullWidthTexts]}>
        <TandryText style={styles.wordmark}>TanDry</TandryText>
        <TandryText accessibilityRole="header" style={styles.title}>
          {title.map((line) => t(line)).join('\n')}
        </TandryText>
        <TandryText style={styles.subtitle}>{t(subtitle)}</TandryText>
      </View>
      {hasLargeText ? null : <HeroIllustration />}
    </View>
  );
}

/** A picture of a photo and a receipt with today's date. */
function HeroIllustration() {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('auth');
  // Uses the device's time zone. getMonth counts from 0, hence the + 1 below: 5 March gives 5 and
  // 2 + 1, shown as 5/3.
  const today = new Date();
  // Both props hide the picture from screen readers, because the amount is a fixed sample and not
  // the user's data. The receipt comes after the photo, so it is drawn on top.
  return (
    <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.art}>
      <View style={styles.tapedPhoto}>
        <View style={styles.photo}>
          <View style={styles.picture}>
            <PaperArt id="moneyBloomScene" style={styles.scene} />
          </View>
        </View>
        <View style={styles.tape} />
      </View>
      <View style={styles.receiptStub}>
        <ReceiptEdge direction="top" />
        <TandryText numberOfLines={1} style={styles.date}>
          {`${t('Hôm nay').toUpperCase()} · ${today.getDate()}/${today.getMonth() + 1}`}
        </TandryText>
        <TandryText numberOfLines={1} style={styles.amount}>
          +12.000.000 ₫
        </TandryText>
      </View>
    </View>
  );
}

/**
 * The positions depend on each other. The photo starts at 28 and is 8 + 104 + 22 = 134 high, so it
 * ends at 162, where the receipt begins before the rotation. Change the picture's height or
 * padding together with the receipt's top.
 */
const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    hero: { flexDirection: 'row', minHeight: 236 },
    texts: { width: 180, justifyContent: 'center', gap: 8 },
    fullWidthTexts: { width: '100%' },
    wordmark: { ...figmaType.overline, color: colors.primary },
    title: { ...figmaType.amountHero, color: colors.text },
    subtitle: { ...figmaType.bodySmall, color: colors.muted },

    // On a narrow screen, a part of the picture is hidden, so that it doesn't cover the text.
    art: { flex: 1, flexDirection: 'row', pointerEvents: 'none' },
    tapedPhoto: { flexShrink: 0, width: 132, marginTop: 28, marginLeft: 'auto', marginRight: -4 },
    photo: {
      padding: 8,
      paddingBottom: 22,
      borderRadius: 4,
      backgroundColor: colors.paper,
      transform: [{ rotate: '7deg' }],
      ...figmaShadow('paper'),
    },
    picture: { height: 104, overflow: 'hidden', borderRadius: 2, backgroundColor: colors.pocketMint },
    scene: { width: '100%', height: '100%' },
    tape: {
      position: 'absolute',
      top: -10,
      right: 48,
      width: 58,
      height: 18,
      opacity: 0.85,
      backgroundColor: colors.pocketCoral,
      transform: [{ rotate: '-10deg' }],
    },
    receiptStub: {
      position: 'absolute',
      top: 162,
      left: 8,
      paddingVertical: 8,
      paddingHorizontal: 8,
      backgroundColor: colors.paper,
      transform: [{ rotate: '-3deg' }],
      ...figmaShadow('stub'),
    },
    date: { ...figmaType.micro, color: colors.muted },
    amount: { ...figmaType.amountPocket, color: colors.expense },
  });
