import { useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react';
import { View } from 'react-native';
import type { CameraPermission, LiveCameraProps } from './camera';
import { randomUuid } from './encryption';
import { cacheFolder, writeBytes } from './files';

export function LiveCamera({ ref, torch, facing = 'back', onReady, onError, style }: LiveCameraProps) {
  const video = useRef<HTMLVideoElement>(null);
  const [track, setTrack] = useState<MediaStreamTrack | null>(null);
  const ready = useEffectEvent(() => onReady?.());
  const failed = useEffectEvent((error: Error) => onError?.(error.message));
  useImperativeHandle(ref, () => ({ takePhoto: async () => ({ uri: await still(video.current) }) }));

  useEffect(() => {
    let closed = false;
    let opened: MediaStream | undefined;
    const close = () => {
      closed = true;
      for (const each of opened?.getTracks() ?? []) each.stop();
    };
    const open = async () => {
      opened = await openCamera(facing);
      if (closed || !video.current) return close();
      video.current.srcObject = opened;
      await video.current.play();
      if (closed) return;
      setTrack(opened.getVideoTracks()[0] ?? null);
      ready();
    };
    open().catch((error) => {
      if (!closed) failed(error);
      close();
    });
    return close;
  }, [facing]);

  useEffect(() => {
    const light = { torch } as MediaTrackConstraintSet;
    // A camera without a light ignores the wish.
    track?.applyConstraints({ advanced: [light] }).catch(() => {});
  }, [track, torch]);

  const transform = facing === 'front' ? 'scaleX(-1)' : undefined;
  return (
    <View style={[{ overflow: 'hidden' }, style]}>
      <video
        ref={video}
        muted
        playsInline
        style={{ position: 'absolute', width: '100%', height: '100%', objectFit: 'cover', transform }}
      />
    </View>
  );
}

/** Without a wish for its size, a browser's picture is too small to read a receipt from. */
const openCamera = (facing: 'back' | 'front') =>
  navigator.mediaDevices.getUserMedia({
    video: {
      facingMode: facing === 'back' ? 'environment' : 'user',
      width: { ideal: 1920 },
      height: { ideal: 1080 },
    },
  });

async function still(video: HTMLVideoElement | null): Promise<string> {
  if (!video?.videoWidth) throw new Error('The camera is not open.');
  const canvas = new OffscreenCanvas(video.videoWidth, video.videoHeight);
  canvas.getContext('2d')?.drawImage(video, 0, 0);
  const jpeg = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.95 });
  const uri = `${cacheFolder}camera/${randomUuid()}.jpg`;
  await writeBytes(uri, new Uint8Array(await jpeg.arrayBuffer()));
  return uri;
}

export async function getCameraPermission(): Promise<CameraPermission> {
  const { state } = await navigator.permissions.query({ name: 'camera' });
  return { granted: state === 'granted', canAskAgain: state !== 'denied' };
}

/** Browsers ask when a camera is opened, so one is opened for a moment. */
export async function requestCameraPermission(): Promise<CameraPermission> {
  try {
    const stream = await openCamera('back');
    for (const track of stream.getTracks()) track.stop();
    return { granted: true, canAskAgain: true };
  } catch (error) {
    if ((error as Error).name === 'NotAllowedError') return getCameraPermission();
    // Nobody refused: what is wrong with the camera is told when it is opened.
    return { granted: true, canAskAgain: true };
  }
}
