import { useCallback, useEffect, useState, useSyncExternalStore } from 'react';
import { createSnapshotStore } from '@/src/platform/snapshotStore';
import { tandryApi } from '@/src/session/tandryApi';
import { useAuth } from '@/src/session/useAuth';
import { useNextTry } from '../useRetry';
import { defaultForecastSettings, type ForecastSettings, parseForecastSettings } from './forecastSettings';

export interface ForecastSettingsState {
  settings: ForecastSettings;
  /** The settings of somebody signed in are on their way. */
  loading: boolean;
  /** They could not be had, and there are none from before. */
  error: boolean;
  refetch(): void;
}

/** The last settings that came, by owner, for as long as the app runs. Who isn't signed in is "local". */
const received = createSnapshotStore<Record<string, ForecastSettings>>({});

export function useForecastSettings(): ForecastSettingsState {
  const { session, localMode, loading: restoring } = useAuth();
  const owner = session?.user.id ?? 'local';
  const token = session?.access_token;
  const signedIn = token !== undefined && !localMode;
  const known = useSyncExternalStore(received.subscribe, received.snapshot)[owner];
  const [failedFor, setFailedFor] = useState<string | null>(null);

  const ask = useCallback(
    async (signal?: AbortSignal) => {
      if (!tandryApi) return;
      try {
        const settings = parseForecastSettings(await tandryApi.forecastSettings(token, signal), signedIn);
        const own = signedIn ? settings : { ...settings, signedIn: false, scenario: false };
        received.publish({ ...received.snapshot(), [owner]: own });
        setFailedFor(null);
      } catch {
        if (!signal?.aborted) setFailedFor(owner);
      }
    },
    [owner, token, signedIn],
  );
  useEffect(() => {
    const question = new AbortController();
    void ask(question.signal);
    return () => question.abort();
  }, [ask]);

  const missing = signedIn && !known;
  const failed = !tandryApi || failedFor === owner;
  const error = missing && failed;
  useNextTry(error, ask);

  const refetch = useCallback(() => {
    setFailedFor(null);
    void ask();
  }, [ask]);

  return {
    settings: known ?? defaultForecastSettings,
    loading: restoring || (missing && !failed),
    error,
    refetch,
  };
}
