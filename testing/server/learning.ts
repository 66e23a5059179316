import { randomUUID } from 'node:crypto';
import type { LearningActivityEvent } from '@/src/learning/cloud/pendingLearningActivity';
import { findLesson } from '@/src/learning/curriculum';
import { gradeQuiz } from '@/src/learning/gradeQuiz';
import { flag, id, integer, list, oneOf, read, version } from './fields';
import { once } from './records';
import { type Call, Refusal, type Routes } from './routing';
import type { Rows } from './tables';

const explanationsPerDay = 3;
const answersKeptMs = 24 * 60 * 60 * 1000;

type LearningTable = 'learning_jobs' | 'learning_completions' | 'learning_activity';

const ownRows = <Table extends LearningTable>({ tables, person }: Call, table: Table): Rows[Table][] =>
  tables.all(table).filter(({ userId }) => userId === person.id);

function consentOf({ tables, person }: Call) {
  const { accepted = false, generation = 0 } = tables.get('learning_consents', person.id) ?? {};
  return { accepted, generation, policyVersion: 1 };
}

/** The results go, and what is under way counts for nothing; the day's requests stay counted. */
function forgetExplanations(call: Call) {
  for (const job of ownRows(call, 'learning_jobs')) call.tables.put('learning_jobs', { ...job, gone: true });
}

/** An explanation takes its time, and is kept for a day. */
function stateOf({ createdAt }: Rows['learning_jobs'], { now, settings }: Call) {
  const age = Date.parse(now) - Date.parse(createdAt);
  const { afterMs, statementIds } = settings.learningExplanation;
  if (age >= answersKeptMs) return { status: 'expired', statementIds: [] };
  if (age >= afterMs) {
    return statementIds.length > 0
      ? { status: 'completed', statementIds }
      : { status: 'failed', statementIds };
  }
  const status = ['queued', 'claimed', 'dispatched'][Math.floor((3 * age) / afterMs)];
  return { status, statementIds: [] };
}

/** Reviews and weeks, as two lists without their kind. */
function activityOf(call: Call) {
  const events = ownRows(call, 'learning_activity').map(({ event }) => event);
  const ofKind = (wanted: string) =>
    events.filter(({ kind }) => kind === wanted).map(({ kind: _, ...record }) => record);
  return { reviews: ofKind('review'), practice: ofKind('practice') };
}

const isEvent = (value: unknown): value is LearningActivityEvent =>
  Boolean(
    read(
      value,
      { kind: oneOf('review', 'practice') },
      { lessonId: id, contentVersion: version, offset: integer(7, 30), weekStart: id, skipped: flag },
    ),
  );

export const learningRoutes: Routes = {
  'GET /v1/learning-ai/consent': consentOf,

  'PUT /v1/learning-ai/consent': (call) => {
    const { accepted } = read(call.body, { accepted: flag });
    const { person, tables } = call;
    const generation = consentOf(call).generation + 1;
    tables.put('learning_consents', { id: person.id, userId: person.id, accepted, generation });
    if (!accepted) forgetExplanations(call);
    return consentOf(call);
  },

  'POST /v1/learning-ai/jobs': (call) => {
    read(call.body, { scenarioId: oneOf('cash-gap-v1'), locale: oneOf('vi', 'en') });
    if (!consentOf(call).accepted) throw new Refusal(403, 'Consent is needed');
    return once(call, () => {
      const today = call.now.slice(0, 10);
      const asked = ownRows(call, 'learning_jobs').filter(({ createdAt }) => createdAt.startsWith(today));
      if (asked.length >= explanationsPerDay) throw new Refusal(429, 'No more explanations today');
      const job = { id: randomUUID(), userId: call.person.id, createdAt: call.now, gone: false };
      return { id: call.tables.put('learning_jobs', job).id, status: 'queued' };
    });
  },

  'GET /v1/learning-ai/jobs/:id': (call) => {
    const job = ownRows(call, 'learning_jobs').find(({ id }) => id === call.params.id);
    if (!job || job.gone) throw new Refusal(404, 'No such explanation');
    return { id: job.id, ...stateOf(job, call) };
  },

  'DELETE /v1/learning-ai/jobs': (call) => {
    forgetExplanations(call);
    return {};
  },

  'POST /v1/lesson-attempts': (call) =>
    once(call, () => {
      const { lessonId, contentVersion, answers } = read(call.body, {
        lessonId: id,
        contentVersion: version,
        answers: list(integer(0, 100), 100),
      });
      const lesson = findLesson(lessonId, contentVersion);
      if (!lesson) throw new Refusal(422, 'Unknown lesson');
      const { correct, total } = gradeQuiz(lesson, answers);
      const { tables, person, now } = call;
      const row = `${person.id} ${lessonId} ${contentVersion}`;
      const replayed = Boolean(tables.get('learning_completions', row));
      if (!replayed) {
        const completion = {
          lesson_id: lessonId,
          content_version: contentVersion,
          xp: 20,
          completed_at: now,
        };
        tables.put('learning_completions', { id: row, userId: person.id, ...completion });
      }
      return { correct, total, awardedXp: replayed ? 0 : 20, replayed };
    }),

  'GET /v1/learning-progress': (call) => ({
    completions: ownRows(call, 'learning_completions').map(({ id: _, userId: __, ...row }) => row),
  }),

  'GET /v1/learning/activity': activityOf,

  'PUT /v1/learning/activity': (call) => {
    const { events } = read(call.body, { events: list(isEvent, 2000) });
    for (const event of events) {
      const name = event.kind === 'review' ? `${event.lessonId} ${event.offset}` : event.weekStart;
      const { id: userId } = call.person;
      call.tables.put('learning_activity', { id: `${userId} ${name}`, userId, event });
    }
    return activityOf(call);
  },
};
