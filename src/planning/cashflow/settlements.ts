import { assertValid, getFields } from '@/src/ledger/documentChecks';
import { isMoney } from '@/src/ledger/money';
import { isCurrency, isIdempotencyKey, isRevision, parseDay } from '@/src/ledger/recordChecks';

/** Links a planned payment to the transaction that paid it. */
export interface SettlementLink {
  occurrenceId: string;
  day: string;
  amount: number;
  currency: string;
  transactionId: string;
  /** The time of the transaction's last edit. If the transaction is edited again, the link is invalid. */
  transactionUpdatedAt: string;
}

export interface SettlementDocument {
  schemaVersion: 1;
  /** This number increases with each change. */
  revision: number;
  /** Each transaction can pay only one planned payment. */
  links: SettlementLink[];
}

/** A request that is repeated until the cloud confirms or rejects it. */
export interface SettlementCloudAttempt {
  key: string;
  /** The revision in the cloud when the request was created. */
  expectedRevision: number;
  links: SettlementLink[];
}

/** The links between planned payments and transactions on the device. */
export interface SettlementState extends SettlementDocument {
  owner: string;
  /** A backup of the links that were replaced with those from the cloud. */
  recovery?: SettlementDocument;
  cloudAttempt?: SettlementCloudAttempt;
}

const isIdentifier = (value: unknown): value is string =>
  typeof value === 'string' && value.length > 0 && value.length <= 250;

export function parseSettlementDocument(value: unknown): SettlementDocument {
  if (value == null) return { schemaVersion: 1, revision: 0, links: [] };
  const { schemaVersion, revision, links } = getFields(value);
  assertValid(
    schemaVersion === 1 && isRevision(revision) && Array.isArray(links) && links.length <= 1000,
    'Invalid settlement storage',
  );
  const alreadyLinkedIds = { occurrences: new Set<string>(), transactions: new Set<string>() };
  const checkedLinks = links.map((link) => {
    const { occurrenceId, day, amount, currency, transactionId, transactionUpdatedAt } = getFields(link);
    parseDay(day, 'Invalid settlement link');
    assertValid(
      isIdentifier(occurrenceId) &&
        isIdentifier(transactionId) &&
        isMoney(amount) &&
        amount !== 0 &&
        isCurrency(currency) &&
        typeof transactionUpdatedAt === 'string' &&
        !Number.isNaN(Date.parse(transactionUpdatedAt)) &&
        !alreadyLinkedIds.occurrences.has(occurrenceId) &&
        !alreadyLinkedIds.transactions.has(transactionId),
      'Invalid settlement link',
    );
    alreadyLinkedIds.occurrences.add(occurrenceId);
    alreadyLinkedIds.transactions.add(transactionId);
    return { occurrenceId, day, amount, currency, transactionId, transactionUpdatedAt } as SettlementLink;
  });
  return { schemaVersion, revision, links: checkedLinks };
}

export function parseSettlementState(stored: unknown, owner: string): SettlementState {
  const document = parseSettlementDocument(stored);
  const { owner: storedOwner = owner, recovery, cloudAttempt } = getFields(stored);
  assertValid(storedOwner === owner, 'Settlement owner mismatch');
  assertValid(recovery !== null, 'Invalid settlement recovery copy');
  return {
    ...document,
    owner,
    ...(recovery === undefined ? null : { recovery: parseSettlementDocument(recovery) }),
    ...(cloudAttempt === undefined ? null : { cloudAttempt: parseCloudAttempt(cloudAttempt, document) }),
  };
}

function parseCloudAttempt(value: unknown, deviceDocument: SettlementDocument): SettlementCloudAttempt {
  const { key, expectedRevision, links } = getFields(value);
  assertValid(
    isIdempotencyKey(key) && isRevision(expectedRevision) && expectedRevision < Number.MAX_SAFE_INTEGER,
    'Invalid settlement operation',
  );
  const sentLinks = parseSettlementDocument({ schemaVersion: 1, revision: 0, links }).links;
  assertValid(
    areLinksEqual(sentLinks, deviceDocument.links),
    'Settlement operation no longer matches device data',
  );
  return { key, expectedRevision, links: sentLinks };
}

/** Validates the cloud's reply. */
export function parseCloudSettlements(reply: unknown): SettlementDocument {
  assertValid(typeof reply === 'object' && reply !== null, 'Invalid cloud settlement document');
  return parseSettlementDocument(reply);
}

/** True if both lists contain the same links, in any order. */
export const areLinksEqual = (one: readonly SettlementLink[], other: readonly SettlementLink[]) =>
  serializeLinks(one) === serializeLinks(other);

const serializeLinks = (links: readonly SettlementLink[]) =>
  links
    .map(({ occurrenceId, day, amount, currency, transactionId, transactionUpdatedAt }) =>
      JSON.stringify([occurrenceId, day, amount, currency, transactionId, transactionUpdatedAt]),
    )
    .sort()
    .join();
