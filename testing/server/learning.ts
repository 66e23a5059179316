/*
 * Serves the learning requests: consent to AI explanations, explanation jobs, graded lesson
 * attempts and synced activity. A job needs consent and has no stored status; its state is worked
 * out from its age whenever it is read. Withdrawing consent marks the existing jobs as gone.
 * Starting a job and submitting an attempt run inside `runOnce`, so they need an idempotency key
 * and a repeat gets the first reply.
 */
import { randomUUID } from 'node:crypto';
import type { LearningActivityEvent } from '@/src/learning/cloud/pendingLearningActivity';
import { findLesson } from '@/src/learning/curriculum';
import { gradeQuiz } from '@/src/learning/gradeQuiz';
import { isBoolean, isId, isIntegerBetween, isListOf, isOneOf, isVersion, readFields } from './fields';
import { runOnce } from './records';
import { RequestError, type Routes, type ServerCall } from './routing';
import type { Rows } from './tables';

const maxExplanationsPerDay = 3;
const explanationLifetimeMs = 24 * 60 * 60 * 1000;

type LearningTable = 'learning_jobs' | 'learning_completions' | 'learning_activity';

const getOwnRows = <Table extends LearningTable>({ tables, user }: ServerCall, table: Table): Rows[Table][] =>
  tables.all(table).filter(({ userId }) => userId === user.id);

function getConsent({ tables, user }: ServerCall) {
  // A user without a stored row counts as not having accepted, with generation 0.
  const { accepted = false, generation = 0 } = tables.get('learning_consents', user.id) ?? {};
  return { accepted, generation, policyVersion: 1 };
}

/** Deletes the user's AI explanations. They still count toward the daily limit. */
function deleteExplanations(call: ServerCall) {
  // The rows are marked, not removed, because the daily limit counts the stored jobs.
  for (const job of getOwnRows(call, 'learning_jobs'))
    call.tables.put('learning_jobs', { ...job, gone: true });
}

/** Returns the state of an AI explanation, for example "completed" or "expired". */
function getJobState({ createdAt }: Rows['learning_jobs'], { now, settings }: ServerCall) {
  const ageMs = Date.parse(now) - Date.parse(createdAt);
  const { durationMs, statementIds } = settings.learningExplanation;
  // Expiry is tested first, so after 24 hours a job is expired whether it had completed or failed.
  if (ageMs >= explanationLifetimeMs) return { status: 'expired', statementIds: [] };
  if (ageMs >= durationMs) {
    // An empty `statementIds` setting is what makes a finished job count as failed.
    return statementIds.length > 0
      ? { status: 'completed', statementIds }
      : { status: 'failed', statementIds };
  }
  // Splits the duration into three equal parts. With a `durationMs` of 6000, an age of 1999 gives
  // index 0 (queued), 2000 gives 1 (claimed) and 4000 gives 2 (dispatched). The check above keeps
  // the age below the duration, so the index can't reach 3.
  const status = ['queued', 'claimed', 'dispatched'][Math.floor((3 * ageMs) / durationMs)];
  return { status, statementIds: [] };
}

/** Returns the user's lesson reviews and weekly practice. */
function getActivity(call: ServerCall) {
  const events = getOwnRows(call, 'learning_activity').map(({ event }) => event);
  // Removes `kind` from each record, since the reply already groups the records by it.
  const getEventsOfKind = (wantedKind: string) =>
    events.filter(({ kind }) => kind === wantedKind).map(({ kind: _, ...record }) => record);
  return { reviews: getEventsOfKind('review'), practice: getEventsOfKind('practice') };
}

/**
 * `kind` is the one required field because the two kinds of event carry different fields; the rest
 * are checked as optional.
 */
const isEvent = (value: unknown): value is LearningActivityEvent =>
  Boolean(
    readFields(
      value,
      { kind: isOneOf('review', 'practice') },
      {
        lessonId: isId,
        contentVersion: isVersion,
        offset: isIntegerBetween(7, 30),
        weekStart: isId,
        skipped: isBoolean,
      },
    ),
  );

export const learningRoutes: Routes = {
  'GET /v1/learning-ai/consent': getConsent,

  'PUT /v1/learning-ai/consent': (call) => {
    const { accepted } = readFields(call.body, { accepted: isBoolean });
    const { user, tables } = call;
    // Rises on every PUT, even if `accepted` stays the same. The first one stores 1, because a
    // missing row counts as 0.
    const generation = getConsent(call).generation + 1;
    tables.put('learning_consents', { id: user.id, userId: user.id, accepted, generation });
    if (!accepted) deleteExplanations(call);
    return getConsent(call);
  },

  'POST /v1/learning-ai/jobs': (call) => {
    readFields(call.body, { scenarioId: isOneOf('cash-gap-v1'), locale: isOneOf('vi', 'en') });
    // Checked outside `runOnce`, so a repeated request is also refused once consent has been
    // withdrawn.
    if (!getConsent(call).accepted) throw new RequestError(403, 'Consent is needed');
    return runOnce(call, () => {
      // The day is the date part of the server time, so "2025-03-04T23:59:00.000Z" counts toward
      // "2025-03-04".
      const today = call.now.slice(0, 10);
      const jobsToday = getOwnRows(call, 'learning_jobs').filter(({ createdAt }) =>
        createdAt.startsWith(today),
      );
      // Jobs marked as gone are still in this list, so deleting them doesn't free a place: after
      // three jobs, the fourth of the day gets 429. The error leaves `runOnce` before a reply is
      // stored, so the same key can be used again later.
      if (jobsToday.length >= maxExplanationsPerDay)
        throw new RequestError(429, 'Daily limit of explanations reached');
      const job = { id: randomUUID(), userId: call.user.id, createdAt: call.now, gone: false };
      return { id: call.tables.put('learning_jobs', job).id, status: 'queued' };
    });
  },

  'GET /v1/learning-ai/jobs/:id': (call) => {
    const job = getOwnRows(call, 'learning_jobs').find(({ id }) => id === call.params.id);
    // Jobs of other users were filtered out above, so they give the same 404 as a missing or
    // deleted job.
    if (!job || job.gone) throw new RequestError(404, 'Explanation not found');
    return { id: job.id, ...getJobState(job, call) };
  },

  'DELETE /v1/learning-ai/jobs': (call) => {
    deleteExplanations(call);
    return {};
  },

  'POST /v1/lesson-attempts': (call) =>
    runOnce(call, () => {
      const { lessonId, contentVersion, answers } = readFields(call.body, {
        lessonId: isId,
        contentVersion: isVersion,
        answers: isListOf(isIntegerBetween(0, 100), 100),
      });
      const lesson = findLesson(lessonId, contentVersion);
      if (!lesson) throw new RequestError(422, 'Unknown lesson');
      const { correct, total } = gradeQuiz(lesson, answers);
      const { tables, user, now } = call;
      // The content version is part of the id, so a new version of a lesson can be completed and
      // rewarded separately.
      const completionId = `${user.id} ${lessonId} ${contentVersion}`;
      const replayed = Boolean(tables.get('learning_completions', completionId));
      // Only the first attempt stores a completion and earns 20 XP. Later attempts are still
      // graded but get 0, and the original completion time stays. The score doesn't matter for the
      // reward.
      if (!replayed) {
        const completion = {
          lesson_id: lessonId,
          content_version: contentVersion,
          xp: 20,
          completed_at: now,
        };
        tables.put('learning_completions', { id: completionId, userId: user.id, ...completion });
      }
      return { correct, total, awardedXp: replayed ? 0 : 20, replayed };
    }),

  'GET /v1/learning-progress': (call) => ({
    completions: getOwnRows(call, 'learning_completions').map(({ id: _, userId: __, ...row }) => row),
  }),

  'GET /v1/learning/activity': getActivity,

  'PUT /v1/learning/activity': (call) => {
    const { events } = readFields(call.body, { events: isListOf(isEvent, 2000) });
    for (const event of events) {
      // The id is built from what the event is about, so sending the same event again replaces its
      // row. A review is identified by lesson and offset, for example "intro 7", and practice by
      // its week.
      const activityName = event.kind === 'review' ? `${event.lessonId} ${event.offset}` : event.weekStart;
      const { id: userId } = call.user;
      call.tables.put('learning_activity', { id: `${userId} ${activityName}`, userId, event });
    }
    return getActivity(call);
  },
};
