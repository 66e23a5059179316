import { useEffect, useState } from 'react';
import { Image, type ImageProps } from 'react-native';
import { createDisplayUri } from '@/src/platform/images';
import { limitConcurrency } from '@/src/platform/locks';
import { keepsakePhotoSource } from './keepsakePhotos';

interface KeepsakePhotoProps extends Omit<ImageProps, 'source'> {
  owner: string;
  uri: string;
  /** It was just picked and lies there unsealed. */
  picked?: boolean;
}

/** Opening a photo takes many times its size: a whole wall of them at once would be too much for a phone. */
const threeAtATime = limitConcurrency(3);

/** The photo of a keepsake; nothing until it is open. */
export function KeepsakePhoto({ owner, uri, picked = false, ...image }: KeepsakePhotoProps) {
  const [source, setSource] = useState<string | null>(null);
  useEffect(() => {
    let wanted = true;
    let release = () => {};
    const open = async () => {
      if (!wanted) return;
      if (!picked) return keepsakePhotoSource(owner, uri);
      const shown = await createDisplayUri(uri);
      if (wanted) release = shown.release;
      else shown.release();
      return shown.uri;
    };
    threeAtATime(open).then(
      (opened) => wanted && setSource(opened ?? null),
      () => {},
    );
    return () => {
      wanted = false;
      release();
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
