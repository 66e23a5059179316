import { Image, type ImageStyle, type StyleProp, StyleSheet } from 'react-native';
import { type PaperArtId, paperAssets } from './paperAssets';

/** An illustration that looks like cut paper. Screen readers ignore it. */
export function PaperArt({ id, style }: { id: PaperArtId; style?: StyleProp<ImageStyle> }) {
  if (!Object.hasOwn(paperAssets, id)) return null;
  return (
    <Image
      source={paperAssets[id]}
      resizeMode="contain"
      accessible={false}
      aria-hidden
      style={[styles.art, style, id === 'receipt' && styles.receipt]}
    />
  );
}

const styles = StyleSheet.create({
  art: { width: 80, height: 80 },
  // The receipt image has wide margins, so it is enlarged.
  receipt: { transform: [{ scale: 1.5 }] },
});
