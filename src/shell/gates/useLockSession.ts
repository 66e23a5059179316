import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from '@/src/i18n/translator';
import { createPrefetch } from '@/src/platform/createPrefetch';
import { androidApiLevel, onForegroundChange } from '@/src/platform/device';
import { getScreenLockLevel, showUnlockPrompt, type UnlockPrompt } from '@/src/platform/screenLock';
import { deleteSecret, getSecret, setSecret } from '@/src/platform/secrets';
import { withLocalOwnerAccess } from '@/src/vault/ownerAccess';
import { ownerPreferenceKeys } from '@/src/vault/ownerPreferences';

const RELOCK_DELAY_MS = 30_000;

/** Reads two clocks, because the user can change one of them, and the other can stop while the phone sleeps. */
const readBothClocks = () => [Date.now(), performance.now()];

const lockSettingPrefetch = createPrefetch((owner: string) =>
  getSecret(ownerPreferenceKeys(owner).deviceLock),
);

export const prefetchLockSetting = lockSettingPrefetch.prefetch;

/** The errors of phones that can't read a fingerprint or a face. */
const biometricsUnavailableReasons = ['not_available', 'unable_to_process'];

/** The translation key of an error message. */
export type LockError = 'lockReadError' | 'authFailed' | 'authUnavailable';

/** Returns whether the app is locked, and functions to lock and unlock it. */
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

  // Loads the setting before the screen is shown. The app is then visible immediately if it isn't locked.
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
    // If the phone can't read a fingerprint or a face, the user can enter the PIN.
    if (promptOptions.biometricOnly && biometricsUnavailableReasons.includes(unlockResult.reason ?? ''))
      unlockResult = await showUnlockPrompt(promptTexts);
    // The unlock dialog can send the app to the background. This must not lock the app again.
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
 * Returns the options of the unlock dialog. Android versions before 11 can't offer a fingerprint and a PIN in the same
 * dialog.
 */
export const biometricOptions = (
  apiLevel: number | null,
  texts: Pick<UnlockPrompt, 'title' | 'description' | 'cancelLabel'>,
): UnlockPrompt => ({ ...texts, biometricOnly: apiLevel !== null && apiLevel < 30 });
