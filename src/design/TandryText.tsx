import { type ComponentRef, createContext, type Ref, use } from 'react';
import { PixelRatio, StyleSheet, Text, type TextProps, type TextStyle } from 'react-native';
import { useMobileStyles } from './appearance';
import { browserLinkProps } from './browserPressProps';
import { appFontsLoaded } from './fonts';
import { isTextLarge } from './isTextLarge';
import { type MobileColors, readableColor } from './palettes';
import { paperTextStyle } from './paperTextStyle';

const InsideText = createContext(false);

/** Every text of the app. Inside another one it only adds what its own style says. */
export function TandryText({ style, ...props }: TextProps & { ref?: Ref<ComponentRef<typeof Text>> }) {
  const nested = use(InsideText);
  const { colors, styles } = useMobileStyles(makeStyles);
  const own = StyleSheet.flatten(style) ?? {};
  const ink = readableColor(own.color, colors);
  const colored = ink === own.color ? style : [style, { color: ink }];
  return (
    <InsideText value={true}>
      <Text
        {...props}
        {...(props.onPress && browserLinkProps(props.onPress))}
        numberOfLines={linesOf(props)}
        style={nested ? colored : [styles.text, colored, paperStyleOf(own)]}
      />
    </InsideText>
  );
}

/** A name that fits into a line must be readable in large letters too; a text that holds its size keeps its lines. */
function linesOf({ numberOfLines, adjustsFontSizeToFit, maxFontSizeMultiplier }: TextProps) {
  const holdsItsSize = adjustsFontSizeToFit || maxFontSizeMultiplier;
  return numberOfLines && !holdsItsSize && isTextLarge() ? 3 * numberOfLines : numberOfLines;
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({ text: { color: colors.text, fontWeight: '400' } });

const paperStyles = new Map<string, TextStyle>();

/** The paper style of a text, kept for all texts that look alike. */
function paperStyleOf({ fontFamily, fontWeight, fontSize, lineHeight }: TextStyle) {
  const fontsLoaded = appFontsLoaded();
  // A small system font must not shrink the text below its design size; a large one may grow it.
  const systemScale = PixelRatio.getFontScale();
  const scale = systemScale > 0 ? Math.min(systemScale, 1) : 1;

  const name = [fontFamily, fontWeight, fontSize, lineHeight, fontsLoaded, scale].join();
  let kept = paperStyles.get(name);
  if (!kept) {
    const paper = paperTextStyle({ fontFamily, fontWeight, fontSize, lineHeight }, fontsLoaded);
    const { text } = StyleSheet.create({
      text: { ...paper, fontSize: paper.fontSize! / scale, lineHeight: paper.lineHeight! / scale },
    });
    kept = text;
    paperStyles.set(name, kept);
  }
  return kept;
}
