import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from 'react';
import type { Language } from '@/src/i18n/languages';
import { isForeground, onForegroundChange } from '@/src/platform/device';
import { randomUuid } from '@/src/platform/encryption';
import type { TandryApiClient } from '@/src/session/apiClient';
import type { AuthSession } from '@/src/session/useAuth';
import {
  createLearningAiSession,
  hasExplanation,
  isJobPending,
  type LearningAiSnapshot,
} from './learningAiSession';

/** Provides the AI explanation to a component. */
export function useLearningAi(api: TandryApiClient, authSession: AuthSession) {
  const [session] = useState(() => createLearningAiSession(api, () => authSession.access_token, randomUuid));
  const { consent, job } = useSyncExternalStore(session.subscribe, session.snapshot);
  const [userRequestCount, setUserRequestCount] = useState(0);
  const [error, setError] = useState<LearningAiSnapshot['error']>(null);
  const runningPollPromise = useRef(Promise.resolve());

  const runUserRequest = async (request: () => Promise<void>) => {
    setError(null);
    setUserRequestCount((count) => count + 1);
    await request();
    setUserRequestCount((count) => count - 1);
    setError(session.snapshot().error);
  };
  /** Waits until the running status check has ended, because the session handles only one request at a time. */
  const runAfterPoll = (request: () => Promise<void>) =>
    runUserRequest(() => runningPollPromise.current.then(request));
  const loadConsent = () => runAfterPoll(session.load);

  const poll = useEffectEvent(() => {
    if (!isForeground()) return;
    runningPollPromise.current = session.poll().then(() => {
      const { job, error } = session.snapshot();
      setError(hasExplanation(job) ? null : error);
    });
  });
  const pollIntervalMs = isJobPending(job) ? 2000 : hasExplanation(job) ? 60_000 : null;
  useEffect(() => {
    if (!pollIntervalMs) return;
    poll();
    const pollTimer = setInterval(() => poll(), pollIntervalMs);
    const unsubscribe = onForegroundChange(() => poll());
    return () => {
      clearInterval(pollTimer);
      unsubscribe();
    };
  }, [pollIntervalMs]);

  const startSession = useEffectEvent(() => {
    session.start();
    void loadConsent();
  });
  useEffect(() => {
    startSession();
    return session.dispose;
  }, [session]);

  return {
    consent,
    job,
    isLoading: userRequestCount > 0,
    error,
    loadConsent,
    generate: (locale: Language) => runAfterPoll(() => session.generate(locale)),
    setConsent: (accepted: boolean) => runUserRequest(() => session.setConsent(accepted)),
    clearHistory: () => runUserRequest(session.clearHistory),
  };
}
