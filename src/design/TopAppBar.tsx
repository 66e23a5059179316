/*
 * Wraps `TitleBar` with the spacing of a screen header and adds an optional subtitle below it. The
 * action and the illustration become the children of the `TitleBar`, so they appear after the
 * title in the same row.
 */
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useMobileStyles } from './appearance';
import { PaperArt } from './PaperArt';
import type { MobileColors } from './palettes';
import type { PaperArtId } from './paperAssets';
import { TandryText } from './TandryText';
import { TitleBar } from './TitleBar';
import { figmaType } from './tokens';

interface TopAppBarProps {
  title: string;
  subtitle?: string;
  /**
   * If this is false, the back button is hidden and the title uses the larger display font.
   */
  back?: boolean;
  /**
   * Has no effect when `back` is false.
   */
  backDisabled?: boolean;
  /** Called when the user presses the back button in the bar. By default, the previous screen opens. */
  onBack?: () => void;
  /** Screen readers read the title when the page opens. */
  announceTitle?: boolean;
  action?: ReactNode;
  illustration?: PaperArtId;
  style?: StyleProp<ViewStyle>;
}

/**
 * `onBack` and `announceTitle` have no defaults here. When they are undefined, `TitleBar` uses its
 * own: go to the previous screen, and don't announce the title.
 */
export function TopAppBar({
  title,
  subtitle,
  back = true,
  backDisabled = false,
  onBack,
  announceTitle,
  action,
  illustration,
  style,
}: TopAppBarProps) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={[styles.bar, style]}>
      <TitleBar
        title={title}
        titleStyle={!back && styles.large}
        backIcon={back ? 'arrow-left' : null}
        backDisabled={backDisabled}
        onBack={onBack}
        announceTitle={announceTitle}
        style={styles.row}
      >
        {action}
        {illustration ? <PaperArt id={illustration} style={styles.illustration} /> : null}
      </TitleBar>
      {subtitle ? <TandryText style={styles.subtitle}>{subtitle}</TandryText> : null}
    </View>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    bar: { marginBottom: 20 },
    row: { gap: 8, minHeight: 56 },
    large: figmaType.display,
    illustration: { width: 58, height: 58 },
    subtitle: { marginTop: 4, color: colors.muted, fontSize: 14, lineHeight: 21 },
  });
