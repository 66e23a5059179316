import { useRouter } from 'expo-router';
import { type ReactNode, useEffect, useRef } from 'react';
import { type StyleProp, StyleSheet, type Text, type TextStyle, View, type ViewStyle } from 'react-native';
import { useTranslation } from '@/src/i18n/translator';
import { moveScreenReaderTo } from '@/src/platform/screenReader';
import type { IconName } from './AppIcon';
import { useMobileStyles } from './appearance';
import { IconButton } from './IconButton';
import { isTextLarge } from './isTextLarge';
import type { MobileColors } from './palettes';
import { TandryText } from './TandryText';
import { figmaType } from './tokens';

export interface TitleBarProps {
  title: string;
  titleStyle?: StyleProp<TextStyle>;
  /** A longer title is cut. */
  titleLines?: number;
  /** The picture of the way back; null where there is none. */
  backIcon?: IconName | null;
  backDisabled?: boolean;
  /** In place of leaving the screen. The phone's own back button stays with the screen. */
  onBack?: () => void;
  /** The page has taken the place of another one on the same screen: whoever hears it goes on from its title. */
  readFirst?: boolean;
  /** What stands at the end. */
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/** The body of every screen's head: the way back, the title, and what else belongs there. */
export function TitleBar({
  title,
  titleStyle,
  titleLines,
  backIcon = 'arrow-left',
  backDisabled = false,
  onBack,
  readFirst = false,
  children,
  style,
}: TitleBarProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  const router = useRouter();
  const large = isTextLarge();
  const heading = useRef<Text>(null);
  useEffect(() => {
    if (readFirst && heading.current) moveScreenReaderTo(heading.current);
  }, [readFirst]);
  return (
    <View style={[styles.bar, large && styles.wrapping, style]}>
      {backIcon ? (
        <IconButton
          icon={backIcon}
          label={t('Quay lại')}
          variant="surface"
          disabled={backDisabled}
          onPress={onBack ?? router.back}
        />
      ) : null}
      <TandryText
        ref={heading}
        accessibilityRole="header"
        numberOfLines={titleLines}
        style={[styles.title, large && styles.wideTitle, titleStyle]}
      >
        {title}
      </TandryText>
      {children}
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    bar: { flexDirection: 'row', alignItems: 'center', gap: 12 },
    // What leaves the title less than half of the bar goes below it.
    wrapping: { flexWrap: 'wrap' },
    wideTitle: { flexBasis: '50%' },
    title: { ...figmaType.titleSection, flex: 1, color: colors.text },
  });
