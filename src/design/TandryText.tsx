import { type ComponentRef, createContext, type Ref, use } from 'react';
import { PixelRatio, StyleSheet, Text, type TextProps, type TextStyle } from 'react-native';
import { useMobileStyles } from './appearance';
import { appFontsLoaded } from './fonts';
import type { MobileColors } from './palettes';
import { paperTextStyle } from './paperTextStyle';

const InsideText = createContext(false);

/** Every text of the app. Inside another one it only adds what its own style says. */
export function TandryText({ style, ...props }: TextProps & { ref?: Ref<ComponentRef<typeof Text>> }) {
  const nested = use(InsideText);
  const { styles } = useMobileStyles(makeStyles);
  return (
    <InsideText value={true}>
      <Text {...props} style={nested ? style : [styles.text, style, paperStyleOf(style)]} />
    </InsideText>
  );
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({ text: { color: colors.text, fontWeight: '400' } });

const paperStyles = new Map<string, TextStyle>();

/** The paper style of a text, kept for all texts that look alike. */
function paperStyleOf(style: TextProps['style']) {
  const { fontFamily, fontWeight, fontSize, lineHeight } = StyleSheet.flatten(style) ?? {};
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
