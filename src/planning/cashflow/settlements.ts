import { assertValid, fieldsOf } from '@/src/ledger/documentChecks';
import { isMoney } from '@/src/ledger/money';
import { dayTime, isAttemptKey, isCurrency, isRevision } from '@/src/ledger/recordChecks';

/** One transaction paid one occurrence of a schedule in full. */
export interface SettlementLink {
  occurrenceId: string;
  day: string;
  amount: number;
  currency: string;
  transactionId: string;
  /** The version of the transaction that somebody looked at. */
  transactionUpdatedAt: string;
}

export interface SettlementDocument {
  schemaVersion: 1;
  /** Counts the changes of this copy: the device's and the cloud's have nothing to do with each other. */
  revision: number;
  /** No occurrence is paid twice, and no transaction pays twice. */
  links: SettlementLink[];
}

/** Links on their way to the cloud. They are sent like this until the cloud has confirmed or refused them. */
export interface SettlementCloudAttempt {
  key: string;
  /** The cloud's revision that they are to replace. */
  expectedRevision: number;
  links: SettlementLink[];
}

/** All that the device keeps for an owner. */
export interface SettlementState extends SettlementDocument {
  owner: string;
  /** The device's copy as it was before the cloud's last took its place. */
  recovery?: SettlementDocument;
  cloudAttempt?: SettlementCloudAttempt;
}

const isName = (value: unknown): value is string =>
  typeof value === 'string' && value.length > 0 && value.length <= 250;

export function parseSettlementDocument(value: unknown): SettlementDocument {
  if (value == null) return { schemaVersion: 1, revision: 0, links: [] };
  const { schemaVersion, revision, links } = fieldsOf(value);
  assertValid(
    schemaVersion === 1 && isRevision(revision) && Array.isArray(links) && links.length <= 1000,
    'Invalid settlement storage',
  );
  const used = { occurrences: new Set<string>(), transactions: new Set<string>() };
  const checked = links.map((link) => {
    const { occurrenceId, day, amount, currency, transactionId, transactionUpdatedAt } = fieldsOf(link);
    dayTime(day, 'Invalid settlement link');
    assertValid(
      isName(occurrenceId) &&
        isName(transactionId) &&
        isMoney(amount) &&
        amount !== 0 &&
        isCurrency(currency) &&
        typeof transactionUpdatedAt === 'string' &&
        !Number.isNaN(Date.parse(transactionUpdatedAt)) &&
        !used.occurrences.has(occurrenceId) &&
        !used.transactions.has(transactionId),
      'Invalid settlement link',
    );
    used.occurrences.add(occurrenceId);
    used.transactions.add(transactionId);
    return { occurrenceId, day, amount, currency, transactionId, transactionUpdatedAt } as SettlementLink;
  });
  return { schemaVersion, revision, links: checked };
}

export function parseSettlementState(stored: unknown, owner: string): SettlementState {
  const document = parseSettlementDocument(stored);
  const { owner: storedOwner = owner, recovery, cloudAttempt } = fieldsOf(stored);
  assertValid(storedOwner === owner, 'Settlement owner mismatch');
  assertValid(recovery !== null, 'Invalid settlement recovery copy');
  return {
    ...document,
    owner,
    ...(recovery === undefined ? null : { recovery: parseSettlementDocument(recovery) }),
    ...(cloudAttempt === undefined ? null : { cloudAttempt: parseAttempt(cloudAttempt, document) }),
  };
}

function parseAttempt(value: unknown, device: SettlementDocument): SettlementCloudAttempt {
  const { key, expectedRevision, links } = fieldsOf(value);
  assertValid(
    isAttemptKey(key) && isRevision(expectedRevision) && expectedRevision < Number.MAX_SAFE_INTEGER,
    'Invalid settlement operation',
  );
  const sent = parseSettlementDocument({ schemaVersion: 1, revision: 0, links }).links;
  assertValid(sameLinks(sent, device.links), 'Settlement operation no longer matches device data');
  return { key, expectedRevision, links: sent };
}

/** The cloud's copy in a reply. */
export function parseCloudSettlements(reply: unknown): SettlementDocument {
  assertValid(typeof reply === 'object' && reply !== null, 'Invalid cloud settlement document');
  return parseSettlementDocument(reply);
}

/** Whether both lists say the same, in whatever order. */
export const sameLinks = (one: readonly SettlementLink[], other: readonly SettlementLink[]) =>
  contentOf(one) === contentOf(other);

const contentOf = (links: readonly SettlementLink[]) =>
  links
    .map(({ occurrenceId, day, amount, currency, transactionId, transactionUpdatedAt }) =>
      JSON.stringify([occurrenceId, day, amount, currency, transactionId, transactionUpdatedAt]),
    )
    .sort()
    .join();
