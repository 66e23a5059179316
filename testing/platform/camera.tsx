import { useEffect, useImperativeHandle } from 'react';
import { View } from 'react-native';
import type { CameraPermission, LiveCameraProps } from '@/src/platform/camera';

/** Simulates the phone's camera. If `startError` is not null, the camera can't start. */
export const fakeCamera = {
  permission: { granted: true, canAskAgain: true } as CameraPermission,
  /** Whether the user allows the app to use the camera. */
  grants: true,
  photo: { uri: 'file:///cache/photo.jpg' } as { uri: string } | Error,
  startError: null as string | null,
};

export function LiveCamera({ ref, onReady, onError, style }: LiveCameraProps) {
  useImperativeHandle(ref, () => ({
    async takePhoto() {
      if (fakeCamera.photo instanceof Error) throw fakeCamera.photo;
      return fakeCamera.photo;
    },
  }));
  // biome-ignore lint/correctness/useExhaustiveDependencies: a camera starts once
  useEffect(() => {
    if (fakeCamera.startError === null) onReady?.();
    else onError?.(fakeCamera.startError);
  }, []);
  return <View testID="live-camera" style={style} />;
}

export const getCameraPermission = async (): Promise<CameraPermission> => fakeCamera.permission;

export async function requestCameraPermission(): Promise<CameraPermission> {
  if (!fakeCamera.permission.granted && fakeCamera.permission.canAskAgain) {
    fakeCamera.permission = { granted: fakeCamera.grants, canAskAgain: fakeCamera.grants };
  }
  return fakeCamera.permission;
}
