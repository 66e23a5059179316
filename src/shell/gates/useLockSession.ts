import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from '@/src/i18n/translator';
import { createPrefetch } from '@/src/platform/createPrefetch';
import { androidApiLevel, onForegroundChange } from '@/src/platform/device';
import { getScreenLockLevel, showUnlockPrompt, type UnlockPrompt } from '@/src/platform/screenLock';
import { deleteSecret, getSecret, setSecret } from '@/src/platform/secrets';
import { withLocalOwnerAccess } from '@/src/vault/ownerAccess';
import { ownerPreferenceKeys } from '@/src/vault/ownerPreferences';

const RELOCK_DELAY_MS = 30_000;

/** Reads two clocks, because users can change the first one, and the second one stops while the phone sleeps. */
const readBothClocks = () => [Date.now(), performance.now()];

const lockSettingPrefetch = createPrefetch((owner: string) =>
  getSecret(ownerPreferenceKeys(owner).deviceLock),
);

export const prefetchLockSetting = lockSettingPrefetch.prefetch;

/** The error codes of phones that can't read a fingerprint or a face. */
const biometricsUnavailableReasons = ['not_available', 'unable_to_process'];

/** The translation key of an error message. */
export type LockError = 'lockReadError' | 'authFailed' | 'authUnavailable';

/** Returns the state of the app lock. The app stays locked until the user's setting is loaded. */
export function useLockSession(owner: string | null) {
  const { t } = useTranslation('security');
  const isSignedIn = owner !== null;
  const [state, setState] = useState({
    enabled: false,
    locked: isSignedIn,
    busy: isSignedIn,
    error: null as LockError | null,
    loaded: false,
  });
  const updateLockState = useCallback(
    (patch: Partial<typeof state>) => setState((previous) => ({ ...previous, ...patch })),
    [],
  );
  const clockTimesWhenAppWasLeft = useRef<number[] | null>(null);

  const refresh = useCallback(async () => {
    if (owner === null) return;
    try {
      const enabled = (await lockSettingPrefetch.take(owner)) === 'enabled';
      setState((previous) => ({ ...previous, enabled, locked: enabled && previous.locked, error: null }));
    } catch (error) {
      // If the setting can't be read, the app stays locked.
      updateLockState({ enabled: true, locked: true, error: 'lockReadError' });
      throw error;
    }
  }, [owner, updateLockState]);

  // Runs before the first frame, so that the app is visible immediately if the lock is disabled.
  useLayoutEffect(() => {
    refresh()
      .catch(() => {})
      .then(() => updateLockState({ busy: false, loaded: true }));
  }, [refresh, updateLockState]);

  const { enabled } = state;
  useEffect(() => {
    if (!enabled) return;
    return onForegroundChange((foreground) => {
      const now = readBothClocks();
      const elapsedTimesMs = clockTimesWhenAppWasLeft.current?.map((left, clock) => now[clock]! - left) ?? [];
      if (foreground && elapsedTimesMs.some((ms) => ms < 0 || ms >= RELOCK_DELAY_MS))
        updateLockState({ locked: true });
      clockTimesWhenAppWasLeft.current = foreground ? null : now;
    });
  }, [enabled, updateLockState]);

  const authenticate = useCallback(async () => {
    if ((await getScreenLockLevel()) === 'none') return false;
    const promptTexts = { title: t('unlock'), description: t('description'), cancelLabel: t('cancel') };
    const promptOptions = biometricOptions(androidApiLevel, promptTexts);
    let unlockResult = await showUnlockPrompt(promptOptions);
    // Lets the user unlock with the PIN if the sensor is broken or no fingerprint is registered anymore.
    if (promptOptions.biometricOnly && biometricsUnavailableReasons.includes(unlockResult.reason ?? ''))
      unlockResult = await showUnlockPrompt(promptTexts);
    // The phone's dialog may have sent the app to the background. That must not lock the app again.
    if (unlockResult.success) clockTimesWhenAppWasLeft.current = null;
    return unlockResult.success;
  }, [t]);

  const unlockApp = useCallback(async () => {
    updateLockState({ busy: true, error: null });
    try {
      updateLockState((await authenticate()) ? { locked: false } : { error: 'authFailed' });
    } catch {
      updateLockState({ error: 'authUnavailable' });
    }
    updateLockState({ busy: false });
  }, [authenticate, updateLockState]);

  const setEnabled = useCallback(
    async (on: boolean) => {
      if (owner === null) return false;
      updateLockState({ busy: true });
      try {
        if (!(await authenticate())) return false;
        const storageKey = ownerPreferenceKeys(owner).deviceLock;
        await withLocalOwnerAccess(owner, () =>
          on ? setSecret(storageKey, 'enabled') : deleteSecret(storageKey),
        );
        updateLockState({ enabled: on, locked: false });
        return true;
      } catch {
        return false;
      } finally {
        updateLockState({ busy: false });
      }
    },
    [owner, authenticate, updateLockState],
  );

  return { ...state, refresh, setEnabled, unlockApp };
}

/**
 * Before Android 11 (API level 30), the unlock dialog can't offer both biometrics and the phone's PIN, so it offers
 * only biometrics.
 */
export const biometricOptions = (
  apiLevel: number | null,
  texts: Pick<UnlockPrompt, 'title' | 'description' | 'cancelLabel'>,
): UnlockPrompt => ({ ...texts, biometricOnly: apiLevel !== null && apiLevel < 30 });
