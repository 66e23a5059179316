import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import type { PaperArtId } from '@/src/design/paperAssets';

/** The stitched block at the head of the forecast. What lies on it takes the colour `onCamera`. */
export function DarkBlock({ art, children }: { art?: PaperArtId; children: ReactNode }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.block}>
      <View aria-hidden style={styles.stitch} />
      {children}
      {art ? <PaperArt id={art} style={styles.art} /> : null}
    </View>
  );
}

const artSize = 72;
const inset = { left: 22, right: 18 + artSize + 8 };

/** What the inset and the art leave of a block's width. */
export const darkBlockRoom = (width: number): number => width - inset.left - inset.right;

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    block: {
      minHeight: 168,
      justifyContent: 'center',
      gap: 4,
      paddingVertical: 24,
      paddingLeft: inset.left,
      paddingRight: inset.right,
      borderRadius: 28,
      backgroundColor: colors.camera,
    },
    stitch: {
      ...StyleSheet.absoluteFill,
      margin: 7,
      borderWidth: 1,
      borderStyle: 'dashed',
      borderColor: colors.onCamera,
      borderRadius: 21,
      opacity: 0.5,
      pointerEvents: 'none',
    },
    art: { position: 'absolute', top: 18, right: 18, width: artSize, height: artSize },
  });
