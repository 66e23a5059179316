/*
 * Draws a receipt photo, or a paper illustration if there is none, in a tilted frame. The photo
 * isn't shown from its own URI: a hook opens it for display and supplies a temporary URI, which is
 * released when the photo changes or the component goes away.
 */
import { useEffect, useState } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import { useMobileStyles } from '@/src/design/appearance';
import { figmaShadow } from '@/src/design/figmaShadow';
import { PaperArt } from '@/src/design/PaperArt';
import type { MobileColors } from '@/src/design/palettes';
import { figmaColors } from '@/src/design/tokens';
import { openImageForDisplay } from '@/src/platform/images';

interface FramedPhotoProps {
  uri: string | null;
  /**
   * Picks three styles by name: "small" uses small, smallPicture and smallTape. A new size needs
   * all three.
   */
  size: 'large' | 'small';
  label?: string;
}

/** Shows a photo in a white frame with a strip of tape. */
export function FramedPhoto({ uri, size, label }: FramedPhotoProps) {
  const { styles } = useMobileStyles(makeStyles);
  // Stays null while the photo is opening or if opening fails. The frame is then empty, and the
  // illustration appears only when uri itself is missing.
  const displayUri = useDisplayUri(uri);
  return (
    <View style={[styles.frame, styles[size]]}>
      <View style={[styles.picture, styles[`${size}Picture`]]}>
        {displayUri ? (
          <Image
            source={{ uri: displayUri }}
            accessibilityLabel={label}
            resizeMode="cover"
            style={styles.photo}
          />
        ) : uri ? null : (
          <PaperArt id="receiptV2" style={styles.photo} />
        )}
      </View>
      <View aria-hidden style={[styles.tape, styles[`${size}Tape`]]} />
    </View>
  );
}

function useDisplayUri(uri: string | null): string | null {
  const [displayUri, setDisplayUri] = useState<string | null>(null);
  useEffect(() => {
    if (!uri) return;
    const displayPhoto = openImageForDisplay(uri);
    displayPhoto.then((photo) => setDisplayUri(photo.uri)).catch(() => {});
    // Clearing the state here matters when uri becomes null, because the effect then returns early
    // and the old picture would stay. Release waits for the same promise, so a photo that opens
    // after the cleanup is released too.
    return () => {
      setDisplayUri(null);
      displayPhoto.then((photo) => photo.release()).catch(() => {});
    };
  }, [uri]);
  return displayUri;
}

const makeStyles = (colors: MobileColors) =>
  StyleSheet.create({
    // The frame is white in every theme, like a printed photo.
    frame: { backgroundColor: figmaColors.paper, ...figmaShadow('paper') },
    large: {
      alignSelf: 'center',
      padding: 10,
      paddingBottom: 26,
      borderRadius: 6,
      transform: [{ rotate: '3deg' }],
    },
    small: { padding: 5, paddingBottom: 10, borderRadius: 4, transform: [{ rotate: '-5deg' }] },
    picture: { overflow: 'hidden', borderRadius: 2, backgroundColor: colors.elevated },
    largePicture: { width: 200, height: 250 },
    smallPicture: { width: 72, height: 88 },
    photo: { width: '100%', height: '100%' },
    tape: { position: 'absolute', alignSelf: 'center', opacity: 0.85, backgroundColor: colors.pocketCoral },
    largeTape: { top: -11, width: 76, height: 22, transform: [{ rotate: '-4deg' }] },
    smallTape: { top: -7, width: 34, height: 13, transform: [{ rotate: '3deg' }] },
  });
