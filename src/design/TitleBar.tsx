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
  maxTitleLines?: number;
  /** The icon of the back button. Null hides the button. */
  backIcon?: IconName | null;
  backDisabled?: boolean;
  /** Called when the user presses the back button in the bar. By default, the previous screen opens. */
  onBack?: () => void;
  /** Screen readers read the title when the page opens. */
  announceTitle?: boolean;
  /** Elements at the end of the bar. */
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/** The base of all screen headers: a back button, the title, and optional elements at the end. */
export function TitleBar({
  title,
  titleStyle,
  maxTitleLines,
  backIcon = 'arrow-left',
  backDisabled = false,
  onBack,
  announceTitle = false,
  children,
  style,
}: TitleBarProps) {
  const { styles } = useMobileStyles(makeStyles);
  const { t } = useTranslation('common');
  const router = useRouter();
  const hasLargeText = isTextLarge();
  const heading = useRef<Text>(null);
  useEffect(() => {
    if (announceTitle && heading.current) moveScreenReaderTo(heading.current);
  }, [announceTitle]);
  return (
    <View style={[styles.bar, hasLargeText && styles.wrapping, style]}>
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
        numberOfLines={maxTitleLines}
        style={[styles.title, hasLargeText && styles.wideTitle, titleStyle]}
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
    // If the text is large, elements can move to the next line.
    wrapping: { flexWrap: 'wrap' },
    wideTitle: { flexBasis: '50%' },
    title: { ...figmaType.titleSection, flex: 1, color: colors.text },
  });
