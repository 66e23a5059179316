import { assertValid, fieldsOf } from '@/src/ledger/documentChecks';
import { isAttemptKey, isId, isRevision } from '@/src/ledger/recordChecks';
import {
  type CashflowSchedule,
  parseSchedule,
  parseScheduleDocument,
  type ScheduleDocument,
  sameSchedules,
} from './schedules';

/*
 * How the schedules on the device and those in the cloud keep in step. The device's copy is the one that is edited; each
 * edit also waits in a queue for the cloud, which takes it only at the revision that the edit expects.
 */

export type ScheduleChange =
  { action: 'save'; schedule: CashflowSchedule } | { action: 'remove'; schedule: { id: string } };

/** One change on its way to the cloud. It is sent under the same key until it is confirmed. */
export type ScheduleOperation = ScheduleChange & { key: string; expectedRevision: number };

export interface ScheduleSyncState extends ScheduleDocument {
  owner: string;
  /** The device's copy as it was before both were last compared. */
  recovery?: ScheduleDocument;
  /** Once the device is linked to the cloud. */
  cloud?: {
    /** The cloud's revision before the first pending operation. */
    baseRevision: number;
    pending: ScheduleOperation[];
  };
}

/** The cloud's copy after a write, with the revision that this very write made. */
export interface ScheduleWriteReply extends ScheduleDocument {
  appliedRevision: number;
}

/** Both copies as somebody looked at them. */
export interface ScheduleReview {
  local: ScheduleDocument;
  remote: ScheduleDocument;
}

/** For each schedule the copy to keep. */
export type ScheduleChoices = Readonly<Record<string, 'local' | 'cloud' | 'omit'>>;

type NewKey = () => string;

const mostPending = 2000;

export const documentOf = ({ schemaVersion, revision, schedules }: ScheduleDocument): ScheduleDocument => ({
  schemaVersion,
  revision,
  schedules,
});

export function parseScheduleSyncState(stored: unknown, owner: string): ScheduleSyncState {
  const document = parseScheduleDocument(stored);
  if (stored == null) return { ...document, owner };
  const { owner: storedOwner, recovery, cloud } = fieldsOf(stored);
  assertValid(storedOwner === owner, 'Schedule owner mismatch');
  return {
    ...document,
    owner,
    ...(recovery === undefined ? null : { recovery: parseScheduleDocument(recovery) }),
    ...(cloud === undefined ? null : { cloud: parseCloud(cloud) }),
  };
}

function parseCloud(value: unknown): ScheduleSyncState['cloud'] {
  const { baseRevision, pending } = fieldsOf(value);
  assertValid(
    isRevision(baseRevision) && Array.isArray(pending) && pending.length <= mostPending,
    'Invalid schedule synchronization state',
  );
  const keys = new Set<string>();
  return {
    baseRevision,
    pending: pending.map((entry, position) => {
      const { key, expectedRevision, action, schedule } = fieldsOf(entry);
      assertValid(
        isAttemptKey(key) &&
          !keys.has(key) &&
          expectedRevision === baseRevision + position &&
          expectedRevision < Number.MAX_SAFE_INTEGER,
        'Invalid schedule operation',
      );
      keys.add(key);
      if (action === 'save') return { key, expectedRevision, action, schedule: parseSchedule(schedule) };
      const { id, ...others } = fieldsOf(schedule);
      assertValid(
        action === 'remove' && isId(id) && Object.keys(others).length === 0,
        'Invalid schedule removal',
      );
      return { key, expectedRevision, action, schedule: { id } };
    }),
  };
}

const queued = (changes: ScheduleChange[], revision: number, newKey: NewKey): ScheduleOperation[] =>
  changes.map((change, position) => ({ ...change, key: newKey(), expectedRevision: revision + position }));

const save = (schedule: CashflowSchedule): ScheduleChange => ({ action: 'save', schedule });
const remove = ({ id }: CashflowSchedule): ScheduleChange => ({ action: 'remove', schedule: { id } });

/** The person's own change, made on the revision that they saw. */
export function edit(
  state: ScheduleSyncState,
  expectedRevision: number,
  change: ScheduleChange,
  newKey: NewKey,
): ScheduleSyncState {
  assertValid(
    expectedRevision === state.revision && expectedRevision < Number.MAX_SAFE_INTEGER,
    'Schedule changed; reload before editing',
  );
  const others = state.schedules.filter(({ id }) => id !== change.schedule.id);
  assertValid(change.action === 'save' || others.length < state.schedules.length, 'Schedule not found');
  const { cloud } = state;
  const next = cloud && queued([change], cloud.baseRevision + cloud.pending.length, newKey);
  return {
    ...state,
    revision: expectedRevision + 1,
    schedules: change.action === 'save' ? [...others, change.schedule] : others,
    ...(next && { cloud: { ...cloud, pending: [...cloud.pending, ...next] } }),
  };
}

/** Takes over the cloud's copy. Nothing must be on its way there. */
function adopt(state: ScheduleSyncState, cloud: ScheduleDocument): ScheduleSyncState {
  const edited = sameSchedules(state.schedules, cloud.schedules) ? 0 : 1;
  const revision = Math.max(cloud.revision, state.revision + edited);
  assertValid(Number.isSafeInteger(revision), 'Schedule revision exhausted');
  return {
    ...state,
    revision,
    schedules: cloud.schedules,
    cloud: { baseRevision: cloud.revision, pending: [] },
  };
}

/** The first meeting of both copies. Where each holds something of its own, the person has to choose. */
export function link(state: ScheduleSyncState, cloud: ScheduleDocument, newKey: NewKey): ScheduleSyncState {
  if (state.cloud) return state;
  const cloudIsEmpty = cloud.schedules.length === 0;
  const deviceIsUntouched = state.schedules.length === 0 && state.revision === 0;
  assertValid(
    cloudIsEmpty || deviceIsUntouched || sameSchedules(state.schedules, cloud.schedules),
    'Local and cloud schedules differ; existing local data was preserved',
  );
  if (!cloudIsEmpty || state.schedules.length === 0) return adopt(state, cloud);
  const pending = queued(state.schedules.map(save), cloud.revision, newKey);
  return { ...state, cloud: { baseRevision: cloud.revision, pending } };
}

/** What other devices changed. Edits that were made meanwhile go to the cloud first. */
export function catchUp(state: ScheduleSyncState, cloud: ScheduleDocument): ScheduleSyncState {
  const { baseRevision = 0, pending = [] } = state.cloud ?? {};
  if (pending.length > 0) return state;
  assertValid(cloud.revision >= baseRevision, 'Cloud schedule revision regressed');
  const isKnown = cloud.revision === baseRevision && sameSchedules(state.schedules, cloud.schedules);
  return isKnown ? state : adopt(state, cloud);
}

/** The cloud has done the first operation. */
export function acknowledge(
  state: ScheduleSyncState,
  { key }: ScheduleOperation,
  reply: ScheduleWriteReply,
): ScheduleSyncState {
  const [first, ...pending] = state.cloud?.pending ?? [];
  assertValid(first?.key === key, 'Schedule queue changed');
  if (pending.length === 0) return adopt(state, documentOf(reply));
  return { ...state, cloud: { baseRevision: reply.appliedRevision, pending } };
}

export function parseWriteReply(value: unknown, { expectedRevision }: ScheduleOperation): ScheduleWriteReply {
  const document = parseScheduleDocument(value);
  const appliedRevision = expectedRevision + 1;
  assertValid(
    fieldsOf(value).appliedRevision === appliedRevision && document.revision >= appliedRevision,
    'Invalid schedule acknowledgment',
  );
  return { ...document, appliedRevision };
}

/** Makes one copy of both as the person chose, and queues what the cloud lacks for it. */
export function mergeCopies(
  state: ScheduleSyncState,
  { local, remote }: ScheduleReview,
  choices: ScheduleChoices,
  newKey: NewKey,
): ScheduleSyncState {
  const copies = {
    local: new Map(local.schedules.map((schedule) => [schedule.id, schedule])),
    cloud: new Map(remote.schedules.map((schedule) => [schedule.id, schedule])),
  };
  const ids = new Set([...copies.local.keys(), ...copies.cloud.keys()]);
  assertValid(
    Object.keys(choices).every((id) => ids.has(id)),
    'Unknown reconciliation choice',
  );
  const merged = [...ids].flatMap((id) => {
    const choice = choices[id];
    if (choice === 'omit') return [];
    assertValid(choice === 'local' || choice === 'cloud', 'Choose each schedule explicitly');
    const copy = copies[choice].get(id);
    assertValid(copy, 'Selected schedule no longer exists');
    return copy;
  });

  const kept = new Set(merged.map(({ id }) => id));
  const changed = merged.filter((schedule) => {
    const there = copies.cloud.get(schedule.id);
    return !there || !sameSchedules([schedule], [there]);
  });
  const changes = [...remote.schedules.filter(({ id }) => !kept.has(id)).map(remove), ...changed.map(save)];
  return {
    ...state,
    revision: Math.max(state.revision, remote.revision) + 1,
    schedules: merged,
    recovery: local,
    cloud: { baseRevision: remote.revision, pending: queued(changes, remote.revision, newKey) },
  };
}
