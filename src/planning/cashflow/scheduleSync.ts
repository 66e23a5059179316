import { assertValid, getFields } from '@/src/ledger/documentChecks';
import { isId, isIdempotencyKey, isRevision } from '@/src/ledger/recordChecks';
import {
  type CashflowSchedule,
  parseSchedule,
  parseScheduleDocument,
  type ScheduleDocument,
  sameSchedules,
} from './schedules';

/** A change that the user has made to the schedules. */
export type ScheduleChange =
  { action: 'save'; schedule: CashflowSchedule } | { action: 'remove'; schedule: { id: string } };

/** A change that is waiting to be sent to the cloud. Its key prevents duplicates. */
export type ScheduleOperation = ScheduleChange & { key: string; expectedRevision: number };

export interface ScheduleSyncState extends ScheduleDocument {
  owner: string;
  /** A backup of the schedules, saved when the user resolved a sync conflict. */
  recovery?: ScheduleDocument;
  /** Undefined before the first sync with the cloud. */
  cloud?: {
    /** The revision of the schedules in the cloud. */
    baseRevision: number;
    pending: ScheduleOperation[];
  };
}

/** The cloud's reply to a change. */
export interface ScheduleWriteReply extends ScheduleDocument {
  appliedRevision: number;
}

/** The schedules from the device (`local`) and from the cloud (`remote`). */
export interface ScheduleReview {
  local: ScheduleDocument;
  remote: ScheduleDocument;
}

/** For each schedule: which copy to keep, or "omit" to delete it. */
export type ScheduleChoices = Readonly<Record<string, 'local' | 'cloud' | 'omit'>>;

type CreateKey = () => string;

const maxPendingChanges = 2000;

export const toScheduleDocument = ({
  schemaVersion,
  revision,
  schedules,
}: ScheduleDocument): ScheduleDocument => ({
  schemaVersion,
  revision,
  schedules,
});

export function parseScheduleSyncState(stored: unknown, owner: string): ScheduleSyncState {
  const document = parseScheduleDocument(stored);
  if (stored == null) return { ...document, owner };
  const { owner: storedOwner, recovery, cloud } = getFields(stored);
  assertValid(storedOwner === owner, 'Schedule owner mismatch');
  return {
    ...document,
    owner,
    ...(recovery === undefined ? null : { recovery: parseScheduleDocument(recovery) }),
    ...(cloud === undefined ? null : { cloud: parseCloudState(cloud) }),
  };
}

function parseCloudState(value: unknown): ScheduleSyncState['cloud'] {
  const { baseRevision, pending } = getFields(value);
  assertValid(
    isRevision(baseRevision) && Array.isArray(pending) && pending.length <= maxPendingChanges,
    'Invalid schedule synchronization state',
  );
  const usedOperationKeys = new Set<string>();
  return {
    baseRevision,
    pending: pending.map((entry, position) => {
      const { key, expectedRevision, action, schedule } = getFields(entry);
      assertValid(
        isIdempotencyKey(key) &&
          !usedOperationKeys.has(key) &&
          expectedRevision === baseRevision + position &&
          expectedRevision < Number.MAX_SAFE_INTEGER,
        'Invalid schedule operation',
      );
      usedOperationKeys.add(key);
      if (action === 'save') return { key, expectedRevision, action, schedule: parseSchedule(schedule) };
      const { id, ...others } = getFields(schedule);
      assertValid(
        action === 'remove' && isId(id) && Object.keys(others).length === 0,
        'Invalid schedule removal',
      );
      return { key, expectedRevision, action, schedule: { id } };
    }),
  };
}

const createScheduleOperations = (
  changes: ScheduleChange[],
  revision: number,
  createKey: CreateKey,
): ScheduleOperation[] =>
  changes.map((change, position) => ({ ...change, key: createKey(), expectedRevision: revision + position }));

const createSaveChange = (schedule: CashflowSchedule): ScheduleChange => ({ action: 'save', schedule });
const createRemoveChange = ({ id }: CashflowSchedule): ScheduleChange => ({
  action: 'remove',
  schedule: { id },
});

/** Applies a change by the user. Throws if the schedules have changed since `expectedRevision`. */
export function edit(
  state: ScheduleSyncState,
  expectedRevision: number,
  change: ScheduleChange,
  createKey: CreateKey,
): ScheduleSyncState {
  assertValid(
    expectedRevision === state.revision && expectedRevision < Number.MAX_SAFE_INTEGER,
    'Schedule changed; reload before editing',
  );
  const otherSchedules = state.schedules.filter(({ id }) => id !== change.schedule.id);
  assertValid(
    change.action === 'save' || otherSchedules.length < state.schedules.length,
    'Schedule not found',
  );
  const { cloud } = state;
  const newOperations =
    cloud && createScheduleOperations([change], cloud.baseRevision + cloud.pending.length, createKey);
  return {
    ...state,
    revision: expectedRevision + 1,
    schedules: change.action === 'save' ? [...otherSchedules, change.schedule] : otherSchedules,
    ...(newOperations && { cloud: { ...cloud, pending: [...cloud.pending, ...newOperations] } }),
  };
}

/** Replaces the schedules on the device with those in the cloud. */
function replaceDeviceSchedules(state: ScheduleSyncState, cloud: ScheduleDocument): ScheduleSyncState {
  const revisionIncrease = sameSchedules(state.schedules, cloud.schedules) ? 0 : 1;
  const revision = Math.max(cloud.revision, state.revision + revisionIncrease);
  assertValid(Number.isSafeInteger(revision), 'Schedule revision exhausted');
  return {
    ...state,
    revision,
    schedules: cloud.schedules,
    cloud: { baseRevision: cloud.revision, pending: [] },
  };
}

/** Prepares the first sync of this device. Throws if its schedules conflict with those in the cloud. */
export function linkSchedulesToCloud(
  state: ScheduleSyncState,
  cloud: ScheduleDocument,
  createKey: CreateKey,
): ScheduleSyncState {
  if (state.cloud) return state;
  const isCloudEmpty = cloud.schedules.length === 0;
  const hasNoDeviceEdits = state.schedules.length === 0 && state.revision === 0;
  assertValid(
    isCloudEmpty || hasNoDeviceEdits || sameSchedules(state.schedules, cloud.schedules),
    'Local and cloud schedules differ; existing local data was preserved',
  );
  if (!isCloudEmpty || state.schedules.length === 0) return replaceDeviceSchedules(state, cloud);
  const pending = createScheduleOperations(state.schedules.map(createSaveChange), cloud.revision, createKey);
  return { ...state, cloud: { baseRevision: cloud.revision, pending } };
}

/** Applies changes from other devices. Does nothing while this device has unsent changes. */
export function applyCloudSchedules(state: ScheduleSyncState, cloud: ScheduleDocument): ScheduleSyncState {
  const { baseRevision = 0, pending = [] } = state.cloud ?? {};
  if (pending.length > 0) return state;
  assertValid(cloud.revision >= baseRevision, 'Cloud schedule revision regressed');
  const isUpToDate = cloud.revision === baseRevision && sameSchedules(state.schedules, cloud.schedules);
  return isUpToDate ? state : replaceDeviceSchedules(state, cloud);
}

/** Removes a change from the queue after the cloud has confirmed it. */
export function acknowledgeOperation(
  state: ScheduleSyncState,
  { key }: ScheduleOperation,
  reply: ScheduleWriteReply,
): ScheduleSyncState {
  const [first, ...pending] = state.cloud?.pending ?? [];
  assertValid(first?.key === key, 'Schedule queue changed');
  if (pending.length === 0) return replaceDeviceSchedules(state, toScheduleDocument(reply));
  return { ...state, cloud: { baseRevision: reply.appliedRevision, pending } };
}

export function parseWriteReply(value: unknown, { expectedRevision }: ScheduleOperation): ScheduleWriteReply {
  const document = parseScheduleDocument(value);
  const appliedRevision = expectedRevision + 1;
  assertValid(
    getFields(value).appliedRevision === appliedRevision && document.revision >= appliedRevision,
    'Invalid schedule acknowledgment',
  );
  return { ...document, appliedRevision };
}

/** Combines the schedules as the user has chosen. */
export function mergeSchedules(
  state: ScheduleSyncState,
  { local, remote }: ScheduleReview,
  choices: ScheduleChoices,
  createKey: CreateKey,
): ScheduleSyncState {
  const schedulesById = {
    local: new Map(local.schedules.map((schedule) => [schedule.id, schedule])),
    cloud: new Map(remote.schedules.map((schedule) => [schedule.id, schedule])),
  };
  const scheduleIds = new Set([...schedulesById.local.keys(), ...schedulesById.cloud.keys()]);
  assertValid(
    Object.keys(choices).every((id) => scheduleIds.has(id)),
    'Unknown reconciliation choice',
  );
  const mergedSchedules = [...scheduleIds].flatMap((id) => {
    const scheduleChoice = choices[id];
    if (scheduleChoice === 'omit') return [];
    assertValid(scheduleChoice === 'local' || scheduleChoice === 'cloud', 'Choose each schedule explicitly');
    const chosenSchedule = schedulesById[scheduleChoice].get(id);
    assertValid(chosenSchedule, 'Selected schedule no longer exists');
    return chosenSchedule;
  });

  const keptScheduleIds = new Set(mergedSchedules.map(({ id }) => id));
  const changedSchedules = mergedSchedules.filter((schedule) => {
    const cloudSchedule = schedulesById.cloud.get(schedule.id);
    return !cloudSchedule || !sameSchedules([schedule], [cloudSchedule]);
  });
  const changes = [
    ...remote.schedules.filter(({ id }) => !keptScheduleIds.has(id)).map(createRemoveChange),
    ...changedSchedules.map(createSaveChange),
  ];
  return {
    ...state,
    revision: Math.max(state.revision, remote.revision) + 1,
    schedules: mergedSchedules,
    recovery: local,
    cloud: {
      baseRevision: remote.revision,
      pending: createScheduleOperations(changes, remote.revision, createKey),
    },
  };
}
