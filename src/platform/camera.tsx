/*
 * Shows a live camera preview through expo-camera and reduces Expo's permission replies to two
 * flags. A parent gets a handle through the ref; its takePhoto asks the mounted view for a picture
 * and passes on the URI of the file.
 */
import { Camera, CameraView, type PermissionResponse } from 'expo-camera';
import { type Ref, useImperativeHandle, useRef } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';

export type CameraPermission = { granted: boolean; canAskAgain: boolean };

export type LiveCameraHandle = {
  /** Takes a photo and returns its file. */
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
  const cameraView = useRef<CameraView>(null);
  // The handle looks up the view when takePhoto is called, not when the handle is created.
  useImperativeHandle(ref, () => ({
    async takePhoto() {
      // The ref is null before mounting and after unmounting, so a call at the wrong time rejects
      // with a clear message.
      if (!cameraView.current) throw new Error('The camera is not open.');
      // The photo isn't processed, because that takes a second and isn't needed.
      const { uri } = await cameraView.current.takePictureAsync({
        skipProcessing: true,
        shutterSound: false,
      });
      return { uri };
    },
  }));
  return (
    <CameraView
      ref={cameraView}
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

const toCameraPermission = ({ granted, canAskAgain }: PermissionResponse): CameraPermission => ({
  granted,
  canAskAgain,
});

/**
 * Reads the current state without a prompt, whereas requestCameraPermission may show one.
 */
export async function getCameraPermission(): Promise<CameraPermission> {
  return toCameraPermission(await Camera.getCameraPermissionsAsync());
}

export async function requestCameraPermission(): Promise<CameraPermission> {
  return toCameraPermission(await Camera.requestCameraPermissionsAsync());
}
