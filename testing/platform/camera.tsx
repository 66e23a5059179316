import { useEffect, useImperativeHandle } from 'react';
import { View } from 'react-native';
import type { CameraPermission, LiveCameraProps } from '@/src/platform/camera';

/** The phone's camera: its permission, the next photo, and why it doesn't start. */
export const phoneCamera = {
  permission: { granted: true, canAskAgain: true } as CameraPermission,
  /** What the person says when asked for the permission. */
  grants: true,
  photo: { uri: 'file:///cache/photo.jpg' } as { uri: string } | Error,
  startFailure: null as string | null,
};

export function LiveCamera({ ref, onReady, onError, style }: LiveCameraProps) {
  useImperativeHandle(ref, () => ({
    async takePhoto() {
      if (phoneCamera.photo instanceof Error) throw phoneCamera.photo;
      return phoneCamera.photo;
    },
  }));
  // biome-ignore lint/correctness/useExhaustiveDependencies: a camera starts once
  useEffect(() => {
    if (phoneCamera.startFailure === null) onReady?.();
    else onError?.(phoneCamera.startFailure);
  }, []);
  return <View testID="live-camera" style={style} />;
}

export const getCameraPermission = async (): Promise<CameraPermission> => phoneCamera.permission;

export async function requestCameraPermission(): Promise<CameraPermission> {
  if (!phoneCamera.permission.granted && phoneCamera.permission.canAskAgain) {
    phoneCamera.permission = { granted: phoneCamera.grants, canAskAgain: phoneCamera.grants };
  }
  return phoneCamera.permission;
}
