import { Image, type ImageStyle, type StyleProp, StyleSheet } from 'react-native';
import { type PaperArtId, paperAssets } from './paperAssets';

/** One piece of the cut-paper art, drawn whole inside its box. It is decoration and never announced. */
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
  // The envelope fills less of its picture than the rest of the family.
  receipt: { transform: [{ scale: 1.5 }] },
});
