import type { Language } from '@/src/i18n/languages';
import { createSnapshotStore } from '@/src/platform/snapshotStore';
import { ApiError, type TandryApiClient } from '@/src/session/apiClient';
import {
  type LearningAiConsent,
  type LearningAiJob,
  parseConsent,
  parseJob,
  parseJobStatus,
} from './learningAiReplies';

export interface LearningAiSnapshot {
  /** Null until the consent is loaded. */
  consent: LearningAiConsent | null;
  job: LearningAiJob | null;
  busy: boolean;
  /** Why the last request failed, or null. */
  error: 'quota' | 'unavailable' | null;
}

const initialSnapshot: LearningAiSnapshot = { consent: null, job: null, busy: false, error: null };

/** Whether the user still has to wait for the explanation. */
export const isJobPending = (job: LearningAiJob | null): boolean =>
  job !== null &&
  (['queued', 'claimed', 'dispatched'].includes(job.status) ||
    (job.status === 'completed' && job.statementIds.length === 0));

export const hasExplanation = (job: LearningAiJob | null): boolean => Boolean(job?.statementIds.length);

/** Manages the user's consent and the AI explanation. Only one request runs at a time. */
export function createLearningAiSession(
  api: TandryApiClient,
  /** This is a function, because the access token can change. */
  accessToken: () => string,
  createRequestKey: () => string,
) {
  const snapshotStore = createSnapshotStore(initialSnapshot);
  let isSessionActive = true;
  let currentAbortController = new AbortController();
  /** The language and the unique key of the last request. A retry uses the same key. */
  let explanationRequest: { locale: Language; key: string } | null = null;

  const updateSnapshot = (patch: Partial<LearningAiSnapshot>) => {
    if ('job' in patch && !isJobPending(patch.job ?? null)) explanationRequest = null;
    snapshotStore.publish({ ...snapshotStore.snapshot(), ...patch });
  };

  /** Runs a request and updates the state with its result. Outdated results are ignored. */
  const runRequest = async (task: (signal: AbortSignal) => Promise<Partial<LearningAiSnapshot>>) => {
    if (!isSessionActive) return;
    currentAbortController.abort();
    const abortController = new AbortController();
    currentAbortController = abortController;
    updateSnapshot({ busy: true, error: null });
    const snapshotChanges = await task(abortController.signal).catch((error): Partial<LearningAiSnapshot> => {
      const isOverQuota = error instanceof ApiError && error.status === 429;
      return { error: isOverQuota ? 'quota' : 'unavailable' };
    });
    if (currentAbortController === abortController && !abortController.signal.aborted)
      updateSnapshot({ ...snapshotChanges, busy: false });
  };
  const runRequestIfIdle: typeof runRequest = async (task) => {
    if (!snapshotStore.snapshot().busy) await runRequest(task);
  };

  return {
    snapshot: snapshotStore.snapshot,
    subscribe: snapshotStore.subscribe,

    start() {
      isSessionActive = true;
    },

    /** Stops the running request. Call this when the component unmounts. */
    dispose() {
      isSessionActive = false;
      currentAbortController.abort();
      updateSnapshot(initialSnapshot);
    },

    load: () =>
      runRequestIfIdle(async (signal) => {
        const consent = parseConsent(await api.learningAiConsent(accessToken(), signal));
        const isConsentUnchanged =
          consent.accepted && consent.generation === snapshotStore.snapshot().consent?.generation;
        return isConsentUnchanged ? { consent } : { consent, job: null };
      }),

    /** Requests an explanation. Call this again to retry after an error. */
    generate: (locale: Language) =>
      runRequestIfIdle(async (signal) => {
        if (!snapshotStore.snapshot().consent?.accepted) throw new Error('Explicit consent required');
        if (explanationRequest?.locale !== locale) explanationRequest = { locale, key: createRequestKey() };
        const request = { scenarioId: 'cash-gap-v1', locale };
        return {
          job: parseJobStatus(
            await api.enqueueLearningAi(accessToken(), request, explanationRequest.key, signal),
          ),
        };
      }),

    async poll() {
      const { job, consent } = snapshotStore.snapshot();
      if (!job || !consent?.accepted || !(isJobPending(job) || hasExplanation(job))) return;
      await runRequestIfIdle(async (signal) => {
        const reply = await api.learningAiJob(accessToken(), job.id, signal).catch((error) => {
          if (error instanceof ApiError && error.status === 404) return null;
          throw error;
        });
        if (!reply) return { job: { id: job.id, status: 'cancelled', statementIds: [] } };
        const updatedJob = parseJob(reply);
        if (updatedJob.id !== job.id) throw new Error('Mismatched job');
        return { job: updatedJob };
      });
    },

    async setConsent(accepted: boolean) {
      updateSnapshot({ job: null });
      await runRequest(async (signal) => {
        const consent = parseConsent(await api.setLearningAiConsent(accessToken(), accepted, signal));
        if (consent.accepted !== accepted) throw new Error('Consent not confirmed');
        return { consent };
      });
    },

    async clearHistory() {
      updateSnapshot({ job: null });
      await runRequest(async (signal) => {
        await api.deleteLearningAiHistory(accessToken(), signal);
        return { job: null };
      });
    },
  };
}
