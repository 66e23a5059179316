import { type ComponentRef, createContext, type Ref, use } from 'react';
import { PixelRatio, StyleSheet, Text, type TextProps, type TextStyle } from 'react-native';
import { useMobileStyles } from './appearance';
import { getBrowserLinkProps } from './browserPressProps';
import { areAppFontsLoaded } from './fonts';
import { isTextLarge } from './isTextLarge';
import { getReadableColor, type MobileColors } from './palettes';
import { paperTextStyle } from './paperTextStyle';

const InsideTextContext = createContext(false);

/** Use this for all texts. A nested text inherits the style of the text around it. */
export function TandryText({ style, ...props }: TextProps & { ref?: Ref<ComponentRef<typeof Text>> }) {
  const isNested = use(InsideTextContext);
  const { colors, styles } = useMobileStyles(makeStyles);
  const flattenedStyle = StyleSheet.flatten(style) ?? {};
  const textColor = getReadableColor(flattenedStyle.color, colors);
  const styleWithColor = textColor === flattenedStyle.color ? style : [style, { color: textColor }];
  return (
    <InsideTextContext value={true}>
      <Text
        {...props}
        {...(props.onPress && getBrowserLinkProps(props.onPress))}
        numberOfLines={getNumberOfLines(props)}
        style={isNested ? styleWithColor : [styles.text, styleWithColor, getFontStyle(flattenedStyle)]}
      />
    </InsideTextContext>
  );
}

/** Allows more lines if the user has chosen large text, so that names are not cut off. */
function getNumberOfLines({ numberOfLines, adjustsFontSizeToFit, maxFontSizeMultiplier }: TextProps) {
  const hasFixedSize = adjustsFontSizeToFit || maxFontSizeMultiplier;
  return numberOfLines && !hasFixedSize && isTextLarge() ? 3 * numberOfLines : numberOfLines;
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({ text: { color: colors.text, fontWeight: '400' } });

const cachedStyles = new Map<string, TextStyle>();

/** Returns the font, size and line height of a text. */
function getFontStyle({ fontFamily, fontWeight, fontSize, lineHeight }: TextStyle) {
  const fontsLoaded = areAppFontsLoaded();
  // The system settings can make texts larger, but not smaller.
  const systemFontScale = PixelRatio.getFontScale();
  const fontScaleUpToOne = systemFontScale > 0 ? Math.min(systemFontScale, 1) : 1;

  const cacheKey = [fontFamily, fontWeight, fontSize, lineHeight, fontsLoaded, fontScaleUpToOne].join();
  let cachedStyle = cachedStyles.get(cacheKey);
  if (!cachedStyle) {
    const fontStyle = paperTextStyle({ fontFamily, fontWeight, fontSize, lineHeight }, fontsLoaded);
    const { text } = StyleSheet.create({
      text: {
        ...fontStyle,
        fontSize: fontStyle.fontSize! / fontScaleUpToOne,
        lineHeight: fontStyle.lineHeight! / fontScaleUpToOne,
      },
    });
    cachedStyle = text;
    cachedStyles.set(cacheKey, cachedStyle);
  }
  return cachedStyle;
}
