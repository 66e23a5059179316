import { Camera, CameraView, type PermissionResponse } from 'expo-camera';
import { type Ref, useImperativeHandle, useRef } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';

export type CameraPermission = { granted: boolean; canAskAgain: boolean };

export type LiveCameraHandle = {
  /** One still, as the camera gives it: its direction stands in the file, `getImageSize` knows its size. */
  takePhoto(): Promise<{ uri: string }>;
};

export type LiveCameraProps = {
  ref?: Ref<LiveCameraHandle>;
  torch: boolean;
  facing?: 'back' | 'front';
  onReady?: () => void;
  onError?: (message: string) => void;
  style?: StyleProp<ViewStyle>;
};

export function LiveCamera({ ref, torch, facing = 'back', onReady, onError, style }: LiveCameraProps) {
  const view = useRef<CameraView>(null);
  useImperativeHandle(ref, () => ({
    async takePhoto() {
      if (!view.current) throw new Error('The camera is not open.');
      // Turning and packing twelve megapixels again would take a second and teach the reader nothing.
      const { uri } = await view.current.takePictureAsync({ skipProcessing: true, shutterSound: false });
      return { uri };
    },
  }));
  return (
    <CameraView
      ref={view}
      mode="picture"
      autofocus="on"
      facing={facing}
      enableTorch={torch}
      onCameraReady={onReady}
      onMountError={({ message }) => onError?.(message)}
      style={style}
    />
  );
}

const permissionOf = ({ granted, canAskAgain }: PermissionResponse): CameraPermission => ({
  granted,
  canAskAgain,
});

export async function getCameraPermission(): Promise<CameraPermission> {
  return permissionOf(await Camera.getCameraPermissionsAsync());
}

export async function requestCameraPermission(): Promise<CameraPermission> {
  return permissionOf(await Camera.requestCameraPermissionsAsync());
}
