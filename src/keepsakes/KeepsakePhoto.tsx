import { useEffect, useState } from 'react';
import { Image, type ImageProps } from 'react-native';
import { openImageForDisplay } from '@/src/platform/images';
import { limitConcurrency } from '@/src/platform/locks';
import { keepsakePhotoSource } from './keepsakePhotos';

interface KeepsakePhotoProps extends Omit<ImageProps, 'source'> {
  owner: string;
  uri: string;
  /** True if the user has just picked the photo, so that it isn't encrypted yet. */
  picked?: boolean;
}

/** Limits how many photos are decrypted at the same time, to save memory. */
const runWithDecryptLimit = limitConcurrency(3);

/** Shows the photo of a keepsake. */
export function KeepsakePhoto({ owner, uri, picked = false, ...image }: KeepsakePhotoProps) {
  const [source, setSource] = useState<string | null>(null);
  useEffect(() => {
    let isCurrent = true;
    let releaseFile = () => {};
    const loadImageSource = async () => {
      if (!isCurrent) return;
      if (!picked) return keepsakePhotoSource(owner, uri);
      const displayFile = await openImageForDisplay(uri);
      if (isCurrent) releaseFile = displayFile.release;
      else displayFile.release();
      return displayFile.uri;
    };
    runWithDecryptLimit(loadImageSource).then(
      (loadedSource) => isCurrent && setSource(loadedSource ?? null),
      () => {},
    );
    return () => {
      isCurrent = false;
      releaseFile();
      setSource(null);
    };
  }, [owner, uri, picked]);

  if (!source) return null;
  return (
    <Image
      accessibilityLabel="Ảnh kỷ vật"
      resizeMethod="resize"
      {...image}
      accessible
      source={{ uri: source }}
    />
  );
}
