import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from 'react';
import type { Language } from '@/src/i18n/languages';
import { isForeground, onForegroundChange } from '@/src/platform/device';
import { randomUuid } from '@/src/platform/encryption';
import type { TandryApiClient } from '@/src/session/apiClient';
import type { AuthSession } from '@/src/session/useAuth';
import {
  createLearningAiSession,
  isExplained,
  isPending,
  type LearningAiSnapshot,
} from './learningAiSession';

/**
 * The talk with the server as a person sees it. The app also asks by itself how the explanation is coming along: that
 * is nobody's wait, and no reason to take away what is being read.
 */
export function useLearningAi(api: TandryApiClient, authSession: AuthSession) {
  const [session] = useState(() => createLearningAiSession(api, () => authSession.access_token, randomUuid));
  const { consent, job } = useSyncExternalStore(session.subscribe, session.snapshot);
  const [waits, setWaits] = useState(0);
  const [error, setError] = useState<LearningAiSnapshot['error']>(null);
  const lookingAfter = useRef(Promise.resolve());

  const ask = async (request: () => Promise<void>) => {
    setError(null);
    setWaits((count) => count + 1);
    await request();
    setWaits((count) => count - 1);
    setError(session.snapshot().error);
  };
  /** The session takes one request at a time, and a tap must not be lost to one that nobody sees. */
  const askInTurn = (request: () => Promise<void>) => ask(() => lookingAfter.current.then(request));
  const load = () => askInTurn(session.load);

  const lookAfter = useEffectEvent(() => {
    if (!isForeground()) return;
    lookingAfter.current = session.poll().then(() => {
      const { job, error } = session.snapshot();
      setError(isExplained(job) ? null : error);
    });
  });
  const rhythm = isPending(job) ? 2000 : isExplained(job) ? 60_000 : null;
  useEffect(() => {
    if (!rhythm) return;
    lookAfter();
    const timer = setInterval(() => lookAfter(), rhythm);
    const stopListening = onForegroundChange(() => lookAfter());
    return () => {
      clearInterval(timer);
      stopListening();
    };
  }, [rhythm]);

  const begin = useEffectEvent(() => {
    session.start();
    void load();
  });
  useEffect(() => {
    begin();
    return session.dispose;
  }, [session]);

  return {
    consent,
    job,
    waiting: waits > 0,
    error,
    load,
    generate: (locale: Language) => askInTurn(() => session.generate(locale)),
    setConsent: (accepted: boolean) => ask(() => session.setConsent(accepted)),
    clearHistory: () => ask(session.clearHistory),
  };
}
