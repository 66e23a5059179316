import { useCallback, useEffect, useState, useSyncExternalStore } from 'react';
import { createSnapshotStore } from '@/src/platform/snapshotStore';
import { tandryApi } from '@/src/session/tandryApi';
import { useAuth } from '@/src/session/useAuth';
import { useRetry } from '../useRetry';
import { defaultForecastSettings, type ForecastSettings, parseForecastSettings } from './forecastSettings';

export interface ForecastSettingsState {
  settings: ForecastSettings;
  /** True while the settings are loading. */
  loading: boolean;
  /** True if the settings couldn't be loaded. */
  error: boolean;
  refetch(): void;
}

/** The last loaded settings of each user, by user id. */
const cachedSettings = createSnapshotStore<Record<string, ForecastSettings>>({});

export function useForecastSettings(): ForecastSettingsState {
  const { session, localMode, loading: isRestoringSession } = useAuth();
  const owner = session?.user.id ?? 'local';
  const accessToken = session?.access_token;
  const signedIn = accessToken !== undefined && !localMode;
  const cachedUserSettings = useSyncExternalStore(cachedSettings.subscribe, cachedSettings.snapshot)[owner];
  const [failedFor, setFailedFor] = useState<string | null>(null);

  const load = useCallback(
    async (signal?: AbortSignal) => {
      if (!tandryApi) return;
      try {
        const settings = parseForecastSettings(
          await tandryApi.forecastSettings(accessToken, signal),
          signedIn,
        );
        const allowedSettings = signedIn ? settings : { ...settings, signedIn: false, scenario: false };
        cachedSettings.publish({ ...cachedSettings.snapshot(), [owner]: allowedSettings });
        setFailedFor(null);
      } catch {
        if (!signal?.aborted) setFailedFor(owner);
      }
    },
    [owner, accessToken, signedIn],
  );
  useEffect(() => {
    const requestController = new AbortController();
    void load(requestController.signal);
    return () => requestController.abort();
  }, [load]);

  const needsSettings = signedIn && !cachedUserSettings;
  const hasLoadFailed = !tandryApi || failedFor === owner;
  const error = needsSettings && hasLoadFailed;
  useRetry(error, load);

  const refetch = useCallback(() => {
    setFailedFor(null);
    void load();
  }, [load]);

  return {
    settings: cachedUserSettings ?? defaultForecastSettings,
    loading: isRestoringSession || (needsSettings && !hasLoadFailed),
    error,
    refetch,
  };
}
