/*
 * Keeps the signed-in user's answer about usage statistics and runs telemetry to match it. One
 * effect reads the answer from the secret store under a key that contains the user's ID. Once the
 * answer is "yes" and there is a token, a second effect configures telemetry, reports that the app
 * was opened and listens for returns to the foreground. Its cleanup turns telemetry off again.
 * Other components get the answer from the context and can show the prompt again with
 * `openChoice`.
 */
import { createContext, type ReactNode, use, useCallback, useEffect, useMemo, useState } from 'react';
import { onForegroundChange } from '@/src/platform/device';
import { getSecret, setSecret } from '@/src/platform/secrets';
import { configureTelemetry, sendTelemetry } from '@/src/session/telemetry';
import { useAuth } from '@/src/session/useAuth';
import { AnalyticsConsentPrompt } from './AnalyticsConsentPrompt';

type Decision = 'yes' | 'no' | null;

interface AnalyticsConsent {
  enabled: boolean;
  decided: boolean;
  busy: boolean;
  choose(agreed: boolean): Promise<void>;
  openChoice(): void;
}

const ConsentContext = createContext<AnalyticsConsent>({
  enabled: false,
  decided: false,
  busy: false,
  choose: async () => {},
  openChoice() {},
});

export const useAnalyticsConsent = (): AnalyticsConsent => use(ConsentContext);

export const parseConsent = (stored: string | null): Decision =>
  stored === 'yes' || stored === 'no' ? stored : null;

export const consentNeedsPrompt = (signedIn: boolean, busy: boolean, decision: Decision): boolean =>
  signedIn && !busy && decision === null;

/** Sends usage statistics, but only if the user allows it. */
export function AnalyticsConsentProvider({ children }: { children: ReactNode }) {
  const { session } = useAuth();
  const token = session?.access_token;
  const storageKey = session ? `tandry_analytics_consent_v1_${session.user.id}` : null;
  const [decision, setDecision] = useState<Decision>(null);
  // Starts as true for a signed-in user, so that the prompt doesn't flash up before the stored
  // answer has been read.
  const [reading, setReading] = useState(storageKey !== null);
  const [saving, setSaving] = useState(false);
  const [isOpenedByUser, setIsOpenedByUser] = useState(false);
  const enabled = decision === 'yes';
  const busy = reading || saving;

  useEffect(() => {
    if (!storageKey) return;
    // A failed read counts as a missing answer, so the user is asked instead of being treated as
    // someone who agreed.
    getSecret(storageKey)
      .catch(() => null)
      .then((stored) => {
        setDecision(parseConsent(stored));
        setReading(false);
      });
  }, [storageKey]);

  useEffect(() => {
    if (!enabled || !token || !storageKey) return;
    configureTelemetry(token);
    // The secret store is asynchronous, so the user may withdraw consent or the token may change
    // while the function below is waiting. The flag keeps an outdated run from sending its events.
    let isCurrent = true;
    const sendAppOpenEvents = async () => {
      const hasOpenedBefore = await getSecret(`${storageKey}_observed`);
      // This is saved before the event is sent, so that the event is never sent twice.
      if (!hasOpenedBefore) await setSecret(`${storageKey}_observed`, 'yes');
      if (!isCurrent) return;
      if (!hasOpenedBefore) sendTelemetry('first_open');
      sendTelemetry('app_open');
    };
    sendAppOpenEvents().catch(() => {});
    const stopListening = onForegroundChange((foreground) => {
      if (foreground) sendTelemetry('app_open');
    });
    return () => {
      isCurrent = false;
      stopListening();
      configureTelemetry(null);
    };
  }, [enabled, token, storageKey]);

  const choose = useCallback(
    async (agreed: boolean) => {
      if (!storageKey) return;
      setSaving(true);
      try {
        const newDecision = agreed ? 'yes' : 'no';
        // Saving comes first. If it fails, the decision and the prompt stay as they were, and the
        // error goes on to the prompt, which shows it.
        await setSecret(storageKey, newDecision);
        // Turns telemetry off at once instead of waiting for the effect's cleanup after the next
        // render.
        if (!agreed) configureTelemetry(null);
        setDecision(newDecision);
        setIsOpenedByUser(false);
      } finally {
        setSaving(false);
      }
    },
    [storageKey],
  );
  const openChoice = useCallback(() => setIsOpenedByUser(true), []);

  const contextValue = useMemo(
    () => ({ enabled, decided: decision !== null, busy, choose, openChoice }),
    [enabled, decision, busy, choose, openChoice],
  );
  // The dialog stays open until the user's decision is saved.
  const requiresDecision = consentNeedsPrompt(storageKey !== null, reading, decision);
  return (
    <ConsentContext value={contextValue}>
      {children}
      <AnalyticsConsentPrompt
        visible={requiresDecision || (isOpenedByUser && storageKey !== null)}
        requiresDecision={requiresDecision}
        enabled={enabled}
        busy={busy}
        onChoose={choose}
        onClose={() => setIsOpenedByUser(false)}
      />
    </ConsentContext>
  );
}
