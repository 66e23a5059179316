import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import type { PaperArtId } from '@/src/design/paperAssets';

/** A dark panel with a dashed border. */
export function DarkPanel({ art, children }: { art?: PaperArtId; children: ReactNode }) {
  const { styles } = useMobileStyles(makeStyles);
  return (
    <View style={styles.block}>
      <View aria-hidden style={styles.dashedBorder} />
      {children}
      {art ? <PaperArt id={art} style={styles.art} /> : null}
    </View>
  );
}

const illustrationSize = 72;
const contentPadding = { left: 22, right: 18 + illustrationSize + 8 };

/** Returns the width that remains for texts beside the picture. */
export const getDarkPanelContentWidth = (width: number): number =>
  width - contentPadding.left - contentPadding.right;

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    block: {
      minHeight: 168,
      justifyContent: 'center',
      gap: 4,
      paddingVertical: 24,
      paddingLeft: contentPadding.left,
      paddingRight: contentPadding.right,
      borderRadius: 28,
      backgroundColor: colors.camera,
    },
    dashedBorder: {
      ...StyleSheet.absoluteFill,
      margin: 7,
      borderWidth: 1,
      borderStyle: 'dashed',
      borderColor: colors.onCamera,
      borderRadius: 21,
      opacity: 0.5,
      pointerEvents: 'none',
    },
    art: { position: 'absolute', top: 18, right: 18, width: illustrationSize, height: illustrationSize },
  });
