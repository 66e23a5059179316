import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { AccessiblePressable } from '@/src/design/AccessiblePressable';
import { AppIcon, type IconName } from '@/src/design/AppIcon';
import { useMobileStyles } from '@/src/design/appearance';
import { getContentWidth } from '@/src/design/contentWidth';
import { fitFontSize } from '@/src/design/fitFontSize';
import { isTextLarge } from '@/src/design/isTextLarge';
import { getBackgroundStyle } from '@/src/design/memoizeStyle';
import type { MobileColors } from '@/src/design/palettes';
import { TandryText } from '@/src/design/TandryText';
import { figmaRadii, figmaType } from '@/src/design/tokens';

/** With large fonts, there is only one card in each row. */
export const getCardWidthRatio = () => (isTextLarge() ? 1 : 0.465);

interface WalletCardProps {
  name: string;
  kindLabel: string;
  amount: string;
  meta: string;
  /** Background color. */
  tone: string;
  icon: IconName;
  onPress: () => void;
}

/** Shows a wallet as a colored paper folder. */
export function WalletCard({ name, kindLabel, amount, meta, tone, icon, onPress }: WalletCardProps) {
  const { colors, styles } = useMobileStyles(makeStyles);
  const { width, fontScale } = useWindowDimensions();
  const maxTextWidth = (getContentWidth(width) * getCardWidthRatio() - 32) / fontScale;
  return (
    <AccessiblePressable
      onPress={onPress}
      accessibilityLabel={`${name}, ${amount}`}
      clipFeedback={false}
      style={{ width: `${getCardWidthRatio() * 100}%` }}
    >
      <View style={[styles.tab, isTextLarge() && styles.wideTab, getBackgroundStyle(tone)]}>
        <TandryText numberOfLines={1} style={styles.name}>
          {name}
        </TandryText>
      </View>
      <View style={[styles.body, getBackgroundStyle(tone)]}>
        <View style={styles.tile}>
          <AppIcon name={icon} size={18} color={colors.text} />
        </View>
        <TandryText numberOfLines={1} style={styles.kind}>
          {kindLabel}
        </TandryText>
        <TandryText
          numberOfLines={1}
          adjustsFontSizeToFit
          minimumFontScale={0.7}
          style={[
            styles.amount,
            { fontSize: fitFontSize(amount, figmaType.amountPocket.fontSize, maxTextWidth) },
          ]}
        >
          {amount}
        </TandryText>
        <TandryText numberOfLines={1} style={styles.meta}>
          {meta}
        </TandryText>
      </View>
    </AccessiblePressable>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    tab: {
      alignSelf: 'flex-start',
      maxWidth: 148,
      // Leaves space for the rounded corner of the card.
      marginRight: figmaRadii.card,
      minHeight: 28,
      justifyContent: 'center',
      paddingHorizontal: 12,
      borderTopLeftRadius: 12,
      borderTopRightRadius: 12,
    },
    wideTab: { maxWidth: '100%' },
    name: { ...figmaType.captionStrong, color: colors.text },
    body: {
      flexGrow: 1,
      padding: 14,
      borderTopRightRadius: figmaRadii.card,
      borderBottomRightRadius: figmaRadii.card,
      borderBottomLeftRadius: 12,
    },
    tile: {
      width: 36,
      height: 36,
      marginBottom: 18,
      borderRadius: figmaRadii.tile,
      alignItems: 'center',
      justifyContent: 'center',
      backgroundColor: colors.paper,
    },
    kind: { ...figmaType.bodySmall, color: colors.text },
    amount: { ...figmaType.amountPocket, color: colors.text, fontVariant: ['tabular-nums'] },
    meta: { ...figmaType.micro, color: colors.text },
  });
