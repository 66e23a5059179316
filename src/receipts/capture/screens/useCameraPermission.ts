import { useCallback, useEffect, useState } from 'react';
import { type CameraPermission, getCameraPermission, requestCameraPermission } from '@/src/platform/camera';
import { onForegroundChange } from '@/src/platform/device';

/** The last known permission. It lets the camera start immediately when the screen opens again. */
let lastPermission: CameraPermission | null = null;

/** Returns whether the app may use the camera. `permission` is null while it is being loaded. */
export function useCameraPermission() {
  const [permission, setPermission] = useState(lastPermission);

  const updatePermission = useCallback(async (readPermission: () => Promise<CameraPermission>) => {
    // If the permission can't be read, the app can still ask the user for it.
    lastPermission = await readPermission().catch(() => ({ granted: false, canAskAgain: true }));
    setPermission(lastPermission);
  }, []);

  useEffect(() => {
    void updatePermission(getCameraPermission);
    // Reads the permission again, because the user may have changed it in the settings.
    return onForegroundChange((isForeground) => {
      if (isForeground) void updatePermission(getCameraPermission);
    });
  }, [updatePermission]);

  return { permission, request: () => updatePermission(requestCameraPermission) };
}
