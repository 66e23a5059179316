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
  /** Null until it is known. */
  consent: LearningAiConsent | null;
  job: LearningAiJob | null;
  busy: boolean;
  /** How the last request failed. */
  error: 'quota' | 'unavailable' | null;
}

const nothingYet: LearningAiSnapshot = { consent: null, job: null, busy: false, error: null };

/** Also one that is completed, but has not said anything yet. */
export const isPending = (job: LearningAiJob | null): boolean =>
  job !== null &&
  (['queued', 'claimed', 'dispatched'].includes(job.status) ||
    (job.status === 'completed' && job.statementIds.length === 0));

export const isExplained = (job: LearningAiJob | null): boolean => Boolean(job?.statementIds.length);

/**
 * One person's talk with the server about the AI's explanation. One request at a time; a change of mind goes before
 * whatever is under way.
 */
export function createLearningAiSession(
  api: TandryApiClient,
  /** Asked for each request: tokens are renewed while the session goes on. */
  accessToken: () => string,
  makeKey: () => string,
) {
  const store = createSnapshotStore(nothingYet);
  let active = true;
  let latest = new AbortController();
  /** The request that may have to be repeated, so that the server knows it again. */
  let asked: { locale: Language; key: string } | null = null;

  const change = (patch: Partial<LearningAiSnapshot>) => {
    if ('job' in patch && !isPending(patch.job ?? null)) asked = null;
    store.publish({ ...store.snapshot(), ...patch });
  };

  /** `task` gives what is known afterwards. It counts only while nothing newer was begun. */
  const run = async (task: (signal: AbortSignal) => Promise<Partial<LearningAiSnapshot>>) => {
    if (!active) return;
    latest.abort();
    const mine = new AbortController();
    latest = mine;
    change({ busy: true, error: null });
    const news = await task(mine.signal).catch((failure): Partial<LearningAiSnapshot> => {
      const overQuota = failure instanceof ApiError && failure.status === 429;
      return { error: overQuota ? 'quota' : 'unavailable' };
    });
    if (latest === mine && !mine.signal.aborted) change({ ...news, busy: false });
  };
  const runWhenFree: typeof run = async (task) => {
    if (!store.snapshot().busy) await run(task);
  };

  return {
    snapshot: store.snapshot,
    subscribe: store.subscribe,

    start() {
      active = true;
    },

    /** What is under way has nobody to tell any more. */
    dispose() {
      active = false;
      latest.abort();
      change(nothingYet);
    },

    load: () =>
      runWhenFree(async (signal) => {
        const consent = parseConsent(await api.learningAiConsent(accessToken(), signal));
        const goesOn = consent.accepted && consent.generation === store.snapshot().consent?.generation;
        return goesOn ? { consent } : { consent, job: null };
      }),

    /** Asking again after a failure is the same request; in another language it is a new one. */
    generate: (locale: Language) =>
      runWhenFree(async (signal) => {
        if (!store.snapshot().consent?.accepted) throw new Error('Explicit consent required');
        if (asked?.locale !== locale) asked = { locale, key: makeKey() };
        const example = { scenarioId: 'cash-gap-v1', locale };
        return {
          job: parseJobStatus(await api.enqueueLearningAi(accessToken(), example, asked.key, signal)),
        };
      }),

    async poll() {
      const { job, consent } = store.snapshot();
      if (!job || !consent?.accepted || !(isPending(job) || isExplained(job))) return;
      await runWhenFree(async (signal) => {
        const reply = await api.learningAiJob(accessToken(), job.id, signal).catch((failure) => {
          if (failure instanceof ApiError && failure.status === 404) return null;
          throw failure;
        });
        if (!reply) return { job: { id: job.id, status: 'cancelled', statementIds: [] } };
        const news = parseJob(reply);
        if (news.id !== job.id) throw new Error('Mismatched job');
        return { job: news };
      });
    },

    async setConsent(accepted: boolean) {
      change({ job: null });
      await run(async (signal) => {
        const consent = parseConsent(await api.setLearningAiConsent(accessToken(), accepted, signal));
        if (consent.accepted !== accepted) throw new Error('Consent not confirmed');
        return { consent };
      });
    },

    async clearHistory() {
      change({ job: null });
      await run(async (signal) => {
        await api.deleteLearningAiHistory(accessToken(), signal);
        return { job: null };
      });
    },
  };
}
