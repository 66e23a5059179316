import { assertValid, getFields } from '@/src/ledger/documentChecks';
import { isUuid } from '@/src/ledger/recordChecks';

export interface LearningAiConsent {
  accepted: boolean;
  /** The version of the user's consent. It increases each time the user gives or withdraws the consent. */
  generation: number;
  policyVersion: 1;
}

const jobStatuses = [
  'queued',
  'claimed',
  'dispatched',
  'completed',
  'failed',
  'cancelled',
  'expired',
] as const;
const knownStatementIds = ['timing', 'buffer', 'incomplete-records'] as const;

export interface LearningAiJob {
  id: string;
  status: (typeof jobStatuses)[number];
  /** The ids of the statements that the AI chose, in display order. */
  statementIds: (typeof knownStatementIds)[number][];
}

export function parseConsent(reply: unknown): LearningAiConsent {
  const { accepted, generation, policyVersion } = getFields(reply);
  assertValid(
    typeof accepted === 'boolean' &&
      Number.isSafeInteger(generation) &&
      (generation as number) >= 0 &&
      policyVersion === 1,
    'Invalid consent',
  );
  return { accepted, generation: generation as number, policyVersion };
}

/** Reads the id and the status of a job from the server's reply. */
export function parseJobStatus(reply: unknown): LearningAiJob {
  const { id, status } = getFields(reply);
  const knownStatus = jobStatuses.find((candidate) => candidate === status);
  assertValid(isUuid(id) && knownStatus, 'Invalid job');
  return { id, status: knownStatus, statementIds: [] };
}

export function parseJob(reply: unknown): LearningAiJob {
  const job = parseJobStatus(reply);
  const { statementIds } = getFields(reply);
  assertValid(
    Array.isArray(statementIds) &&
      statementIds.every((id) => knownStatementIds.includes(id)) &&
      new Set(statementIds).size === statementIds.length &&
      statementIds.length > 0 === (job.status === 'completed'),
    'Invalid approved explanation',
  );
  return { ...job, statementIds: [...statementIds] };
}
