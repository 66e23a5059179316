import { assertValid, fieldsOf } from '@/src/ledger/documentChecks';
import { isUuid } from '@/src/ledger/recordChecks';

export interface LearningAiConsent {
  accepted: boolean;
  /**
   * Increases with each change of the consent. Explanations that were requested under an earlier generation are no
   * longer valid.
   */
  generation: number;
  policyVersion: 1;
}

const statuses = ['queued', 'claimed', 'dispatched', 'completed', 'failed', 'cancelled', 'expired'] as const;
const statements = ['timing', 'buffer', 'incomplete-records'] as const;

export interface LearningAiJob {
  id: string;
  status: (typeof statuses)[number];
  /** The statements that the AI chose, in display order. */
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

/** Reads the id and the status. The reply to a new request has no statements yet. */
export function parseJobStatus(reply: unknown): LearningAiJob {
  const { id, status } = fieldsOf(reply);
  const knownStatus = statuses.find((candidate) => candidate === status);
  assertValid(isUuid(id) && knownStatus, 'Invalid job');
  return { id, status: knownStatus, statementIds: [] };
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
