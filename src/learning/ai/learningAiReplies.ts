import { assertValid, fieldsOf } from '@/src/ledger/documentChecks';
import { isUuid } from '@/src/ledger/recordChecks';

export interface LearningAiConsent {
  accepted: boolean;
  /** Counts each change of the person's mind: what was asked for under an earlier consent is gone. */
  generation: number;
  policyVersion: 1;
}

const statuses = ['queued', 'claimed', 'dispatched', 'completed', 'failed', 'cancelled', 'expired'] as const;
const statements = ['timing', 'buffer', 'incomplete-records'] as const;

export interface LearningAiJob {
  id: string;
  status: (typeof statuses)[number];
  /** What the AI chose to say, in its order. */
  statementIds: (typeof statements)[number][];
}

export function parseConsent(reply: unknown): LearningAiConsent {
  const { accepted, generation, policyVersion } = fieldsOf(reply);
  assertValid(
    typeof accepted === 'boolean' &&
      Number.isSafeInteger(generation) &&
      (generation as number) >= 0 &&
      policyVersion === 1,
    'Invalid consent',
  );
  return { accepted, generation: generation as number, policyVersion };
}

/** A new job is only told with its status; what it says comes later. */
export function parseJobStatus(reply: unknown): LearningAiJob {
  const { id, status } = fieldsOf(reply);
  const known = statuses.find((candidate) => candidate === status);
  assertValid(isUuid(id) && known, 'Invalid job');
  return { id, status: known, statementIds: [] };
}

export function parseJob(reply: unknown): LearningAiJob {
  const job = parseJobStatus(reply);
  const { statementIds } = fieldsOf(reply);
  assertValid(
    Array.isArray(statementIds) &&
      statementIds.every((id) => statements.includes(id)) &&
      new Set(statementIds).size === statementIds.length &&
      statementIds.length > 0 === (job.status === 'completed'),
    'Invalid approved explanation',
  );
  return { ...job, statementIds: [...statementIds] };
}
