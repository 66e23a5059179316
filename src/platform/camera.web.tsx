/*
 * Plays a camera stream in a video element and saves the current frame as a JPEG when a photo is
 * requested. One effect opens the stream for the chosen side and stops it on cleanup. Once
 * playback has started, it stores the video track, to which a second effect applies the torch
 * setting.
 */
import { useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react';
import { View } from 'react-native';
import type { CameraPermission, LiveCameraProps } from './camera';
import { randomUuid } from './encryption';
import { cacheFolder, writeBytes } from './files';

export function LiveCamera({ ref, torch, facing = 'back', onReady, onError, style }: LiveCameraProps) {
  const videoRef = useRef<HTMLVideoElement>(null);
  const [track, setTrack] = useState<MediaStreamTrack | null>(null);
  // Effect events see the newest callbacks without being dependencies, so a parent that passes new
  // functions on a render doesn't restart the camera.
  const notifyReady = useEffectEvent(() => onReady?.());
  const notifyError = useEffectEvent((error: Error) => onError?.(error.message));
  useImperativeHandle(ref, () => ({
    takePhoto: async () => ({ uri: await capturePhoto(videoRef.current) }),
  }));

  useEffect(() => {
    // Belongs to one run of the effect, so a change of facing closes the old stream without
    // affecting the new one.
    let isCameraClosed = false;
    let stream: MediaStream | undefined;
    const closeCamera = () => {
      isCameraClosed = true;
      for (const mediaTrack of stream?.getTracks() ?? []) mediaTrack.stop();
    };
    const openCameraStream = async () => {
      stream = await openCamera(facing);
      // The component may unmount while the browser still asks for permission. The cleanup then
      // found no stream to stop, so the tracks must be stopped here or the camera would stay on.
      if (isCameraClosed || !videoRef.current) return closeCamera();
      videoRef.current.srcObject = stream;
      await videoRef.current.play();
      if (isCameraClosed) return;
      setTrack(stream.getVideoTracks()[0] ?? null);
      notifyReady();
    };
    openCameraStream().catch((error) => {
      // Closing the camera can interrupt play() and make it reject, which is no error for the
      // user.
      if (!isCameraClosed) notifyError(error);
      closeCamera();
    });
    return closeCamera;
  }, [facing]);

  useEffect(() => {
    const torchConstraint = { torch } as MediaTrackConstraintSet;
    // Switches the camera's light on or off. Does nothing if the camera has no light.
    track?.applyConstraints({ advanced: [torchConstraint] }).catch(() => {});
  }, [track, torch]);

  // Mirrors just the preview. drawImage ignores CSS transforms, so text in a front camera photo
  // stays readable.
  const mirrorTransform = facing === 'front' ? 'scaleX(-1)' : undefined;
  return (
    <View style={[{ overflow: 'hidden' }, style]}>
      <video
        ref={videoRef}
        muted
        playsInline
        style={{
          position: 'absolute',
          width: '100%',
          height: '100%',
          objectFit: 'cover',
          transform: mirrorTransform,
        }}
      />
    </View>
  );
}

/** Uses a high resolution, because small text on receipts must be readable. */
const openCamera = (facing: 'back' | 'front') =>
  navigator.mediaDevices.getUserMedia({
    video: {
      facingMode: facing === 'back' ? 'environment' : 'user',
      width: { ideal: 1920 },
      height: { ideal: 1080 },
    },
  });

async function capturePhoto(video: HTMLVideoElement | null): Promise<string> {
  // videoWidth is 0 until the stream's metadata has loaded, so this also refuses a video that has
  // no picture size yet.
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
  // The state "prompt" gives granted false and canAskAgain true, while "denied" gives false for
  // both.
  return { granted: state === 'granted', canAskAgain: state !== 'denied' };
}

/** Asks for permission to use the camera. Browsers only ask when the camera is opened. */
export async function requestCameraPermission(): Promise<CameraPermission> {
  try {
    const stream = await openCamera('back');
    for (const track of stream.getTracks()) track.stop();
    return { granted: true, canAskAgain: true };
  } catch (error) {
    // The user may have dismissed the prompt without blocking the camera, so the state is read
    // again to find out whether asking again is possible.
    if ((error as Error).name === 'NotAllowedError') return getCameraPermission();
    // The camera failed, but not because of a missing permission.
    return { granted: true, canAskAgain: true };
  }
}
