import { aSchedule } from '@/testing/cashflowRecords';
import {
  applyCloudSchedules,
  edit,
  linkSchedulesToCloud,
  mergeSchedules,
  parseScheduleSyncState,
  parseWriteReply,
  type ScheduleChoices,
  type ScheduleSyncState,
} from './scheduleSync';
import type { CashflowSchedule } from './schedules';

const aDocument = (revision: number, ...schedules: CashflowSchedule[]) =>
  ({ schemaVersion: 1, revision, schedules }) as const;

const rent = aSchedule();
const pay = aSchedule({ id: 'pay' });
const saveRent = { key: 'key-of-rent', expectedRevision: 4, action: 'save', schedule: rent } as const;
const createKey = () => 'a-new-key';

const aState = (fields: Partial<ScheduleSyncState> = {}): ScheduleSyncState => ({
  ...aDocument(3, rent),
  owner: 'lan',
  cloud: { baseRevision: 4, pending: [] },
  ...fields,
});

test.each<[string, object, string]>([
  ['another owner', { owner: 'minh' }, 'Schedule owner mismatch'],
  ['an invalid backup', { recovery: 5 }, 'Invalid schedule storage'],
  ['incomplete sync data', { cloud: { pending: [] } }, 'Invalid schedule synchronization state'],
  ['a missing revision', { cloud: { baseRevision: 3, pending: [saveRent] } }, 'Invalid schedule operation'],
  [
    'a duplicate key',
    { cloud: { baseRevision: 4, pending: [saveRent, { ...saveRent, expectedRevision: 5 }] } },
    'Invalid schedule operation',
  ],
  [
    'an invalid deletion',
    { cloud: { baseRevision: 4, pending: [{ ...saveRent, action: 'remove' }] } },
    'Invalid schedule removal',
  ],
])('rejects invalid stored schedules: %s', (_, fields, message) => {
  expect(() => parseScheduleSyncState({ ...aState(), ...fields }, 'lan')).toThrow(message);
});

test('rejects a change to an outdated schedule', () => {
  const change = { action: 'save', schedule: pay } as const;
  expect(edit(aState(), 3, change, createKey)).toMatchObject({
    revision: 4,
    schedules: [rent, pay],
    cloud: { baseRevision: 4, pending: [{ ...change, key: 'a-new-key', expectedRevision: 4 }] },
  });
  expect(() => edit(aState(), 2, change, createKey)).toThrow('Schedule changed; reload before editing');
  const missing = { action: 'remove', schedule: { id: 'pay' } } as const;
  expect(() => edit(aState(), 3, missing, createKey)).toThrow('Schedule not found');

  const pending = Array.from({ length: 2000 }, (_, n) => ({
    ...saveRent,
    key: `key-number-${n}`,
    expectedRevision: 4 + n,
  }));
  const full = aState({ cloud: { baseRevision: 4, pending } });
  expect(parseScheduleSyncState(full, 'lan')).toEqual(full);
  expect(() => parseScheduleSyncState(edit(full, 3, change, createKey), 'lan')).toThrow(
    'Invalid schedule synchronization state',
  );
});

test.each([
  ['only the cloud has schedules', aDocument(0), aDocument(5, rent), 5],
  ['both have the same schedules', aDocument(9, rent, pay), aDocument(5, pay, rent), 9],
  ['neither has schedules', aDocument(2), aDocument(0), 2],
  ['all schedules on the device were deleted', aDocument(2), aDocument(5, rent), 'existing local data'],
  [
    'both have different schedules',
    aDocument(2, pay),
    aDocument(5, rent),
    'existing local data was preserved',
  ],
])('doesn’t overwrite schedules on the device at the first sync (%s)', (_, device, cloud, outcome) => {
  const linkCopies = () => linkSchedulesToCloud({ ...device, owner: 'lan' }, cloud, createKey);
  if (typeof outcome === 'string') expect(linkCopies).toThrow(outcome);
  else {
    expect(linkCopies()).toMatchObject({
      revision: outcome,
      schedules: cloud.schedules,
      cloud: { baseRevision: cloud.revision, pending: [] },
    });
  }
});

test('ignores old schedules from the cloud', () => {
  expect(applyCloudSchedules(aState(), aDocument(4, rent))).toEqual(aState());
  expect(applyCloudSchedules(aState({ revision: 8 }), aDocument(5, pay))).toMatchObject({
    revision: 9,
    schedules: [pay],
  });
  expect(() => applyCloudSchedules(aState(), aDocument(3, rent))).toThrow(
    'Cloud schedule revision regressed',
  );
  const lastState = aState({ revision: Number.MAX_SAFE_INTEGER });
  expect(() => applyCloudSchedules(lastState, aDocument(5, pay))).toThrow('Schedule revision exhausted');
});

test('rejects a server reply that doesn’t confirm the change', () => {
  const reply = { ...aDocument(7, rent), appliedRevision: 5 };
  expect(parseWriteReply(reply, saveRent)).toEqual(reply);
  for (const wrongFields of [{ appliedRevision: 6 }, { revision: 4 }, { appliedRevision: undefined }]) {
    expect(() => parseWriteReply({ ...reply, ...wrongFields }, saveRent)).toThrow(
      'Invalid schedule acknowledgment',
    );
  }
});

test.each<[ScheduleChoices, string]>([
  [{ rent: 'local' }, 'Choose each schedule explicitly'],
  [{ rent: 'local', pay: 'local' }, 'Selected schedule no longer exists'],
  [{ rent: 'local', lunch: 'omit' }, 'Unknown reconciliation choice'],
])('rejects invalid choices in a sync conflict: %j', (choices, message) => {
  const review = { local: aDocument(3, rent), remote: aDocument(4, pay) };
  expect(() => mergeSchedules(aState(), review, choices, createKey)).toThrow(message);
});
