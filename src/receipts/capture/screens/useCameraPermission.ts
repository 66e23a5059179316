import { useCallback, useEffect, useState } from 'react';
import { type CameraPermission, getCameraPermission, requestCameraPermission } from '@/src/platform/camera';
import { onForegroundChange } from '@/src/platform/device';

/** Kept for the next opening, which then starts the camera at once. */
let lastKnown: CameraPermission | null = null;

/** What the phone lets the app do with its camera; null until that is known. */
export function useCameraPermission() {
  const [permission, setPermission] = useState(lastKnown);

  const learn = useCallback(async (answer: () => Promise<CameraPermission>) => {
    // A platform that doesn't say lets us ask.
    lastKnown = await answer().catch(() => ({ granted: false, canAskAgain: true }));
    setPermission(lastKnown);
  }, []);

  useEffect(() => {
    void learn(getCameraPermission);
    // The person may come back from the settings.
    return onForegroundChange((foreground) => {
      if (foreground) void learn(getCameraPermission);
    });
  }, [learn]);

  return { permission, ask: () => learn(requestCameraPermission) };
}
