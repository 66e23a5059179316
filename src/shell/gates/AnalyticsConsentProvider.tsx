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
  choose(yes: boolean): Promise<void>;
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

/** Counts a signed-in person's use of the app only if they agree. Mount it anew for each owner. */
export function AnalyticsConsentProvider({ children }: { children: ReactNode }) {
  const { session } = useAuth();
  const token = session?.access_token;
  const item = session ? `tandry_analytics_consent_v1_${session.user.id}` : null;
  const [decision, setDecision] = useState<Decision>(null);
  const [reading, setReading] = useState(item !== null);
  const [saving, setSaving] = useState(false);
  const [requested, setRequested] = useState(false);
  const enabled = decision === 'yes';
  const busy = reading || saving;

  useEffect(() => {
    if (!item) return;
    getSecret(item)
      .catch(() => null)
      .then((stored) => {
        setDecision(parseConsent(stored));
        setReading(false);
      });
  }, [item]);

  useEffect(() => {
    if (!enabled || !token || !item) return;
    configureTelemetry(token);
    let current = true;
    const greet = async () => {
      const greeted = await getSecret(`${item}_observed`);
      // Written first: an app that ends in between is counted once too few, not twice.
      if (!greeted) await setSecret(`${item}_observed`, 'yes');
      if (!current) return;
      if (!greeted) sendTelemetry('first_open');
      sendTelemetry('app_open');
    };
    greet().catch(() => {});
    const stopListening = onForegroundChange((foreground) => {
      if (foreground) sendTelemetry('app_open');
    });
    return () => {
      current = false;
      stopListening();
      configureTelemetry(null);
    };
  }, [enabled, token, item]);

  const choose = useCallback(
    async (yes: boolean) => {
      if (!item) return;
      setSaving(true);
      try {
        const next = yes ? 'yes' : 'no';
        await setSecret(item, next);
        if (!yes) configureTelemetry(null);
        setDecision(next);
        setRequested(false);
      } finally {
        setSaving(false);
      }
    },
    [item],
  );
  const openChoice = useCallback(() => setRequested(true), []);

  const value = useMemo(
    () => ({ enabled, decided: decision !== null, busy, choose, openChoice }),
    [enabled, decision, busy, choose, openChoice],
  );
  // While a choice is being saved the sheet stays: it may have to say that this failed.
  const mandatory = consentNeedsPrompt(item !== null, reading, decision);
  return (
    <ConsentContext value={value}>
      {children}
      <AnalyticsConsentPrompt
        visible={mandatory || (requested && item !== null)}
        mandatory={mandatory}
        enabled={enabled}
        busy={busy}
        onChoose={choose}
        onClose={() => setRequested(false)}
      />
    </ConsentContext>
  );
}
