import { aSchedule } from '@/testing/cashflowRecords';
import {
  catchUp,
  edit,
  link,
  mergeCopies,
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
const newKey = () => 'a-new-key';

const aState = (fields: Partial<ScheduleSyncState> = {}): ScheduleSyncState => ({
  ...aDocument(3, rent),
  owner: 'lan',
  cloud: { baseRevision: 4, pending: [] },
  ...fields,
});

test.each<[string, object, string]>([
  ['of another owner', { owner: 'minh' }, 'Schedule owner mismatch'],
  ['with a broken recovery copy', { recovery: 5 }, 'Invalid schedule storage'],
  ['with half a link', { cloud: { pending: [] } }, 'Invalid schedule synchronization state'],
  [
    'that skips a revision',
    { cloud: { baseRevision: 3, pending: [saveRent] } },
    'Invalid schedule operation',
  ],
  [
    'that uses a key twice',
    { cloud: { baseRevision: 4, pending: [saveRent, { ...saveRent, expectedRevision: 5 }] } },
    'Invalid schedule operation',
  ],
  [
    'that removes more than an id',
    { cloud: { baseRevision: 4, pending: [{ ...saveRent, action: 'remove' }] } },
    'Invalid schedule removal',
  ],
])('a stored state %s is refused', (_, fields, message) => {
  expect(() => parseScheduleSyncState({ ...aState(), ...fields }, 'lan')).toThrow(message);
});

test('an edit needs the revision that the person saw, and room in the queue', () => {
  const change = { action: 'save', schedule: pay } as const;
  expect(edit(aState(), 3, change, newKey)).toMatchObject({
    revision: 4,
    schedules: [rent, pay],
    cloud: { baseRevision: 4, pending: [{ ...change, key: 'a-new-key', expectedRevision: 4 }] },
  });
  expect(() => edit(aState(), 2, change, newKey)).toThrow('Schedule changed; reload before editing');
  const missing = { action: 'remove', schedule: { id: 'pay' } } as const;
  expect(() => edit(aState(), 3, missing, newKey)).toThrow('Schedule not found');

  const pending = Array.from({ length: 2000 }, (_, n) => ({
    ...saveRent,
    key: `key-number-${n}`,
    expectedRevision: 4 + n,
  }));
  const full = aState({ cloud: { baseRevision: 4, pending } });
  expect(parseScheduleSyncState(full, 'lan')).toEqual(full);
  expect(() => parseScheduleSyncState(edit(full, 3, change, newKey), 'lan')).toThrow(
    'Invalid schedule synchronization state',
  );
});

test.each([
  ['an untouched device takes the cloud', aDocument(0), aDocument(5, rent), 5],
  ['the same on both sides', aDocument(9, rent, pay), aDocument(5, pay, rent), 9],
  ['a device whose schedules are all deleted, and an empty cloud', aDocument(2), aDocument(0), 2],
  ['all deleted here, and something there', aDocument(2), aDocument(5, rent), 'existing local data'],
  ['different ones', aDocument(2, pay), aDocument(5, rent), 'existing local data was preserved'],
])('first meeting: %s', (_, device, cloud, outcome) => {
  const meet = () => link({ ...device, owner: 'lan' }, cloud, newKey);
  if (typeof outcome === 'string') expect(meet).toThrow(outcome);
  else {
    expect(meet()).toMatchObject({
      revision: outcome,
      schedules: cloud.schedules,
      cloud: { baseRevision: cloud.revision, pending: [] },
    });
  }
});

test('the cloud never goes back, and a change of it is an edit here too', () => {
  expect(catchUp(aState(), aDocument(4, rent))).toEqual(aState());
  expect(catchUp(aState({ revision: 8 }), aDocument(5, pay))).toMatchObject({
    revision: 9,
    schedules: [pay],
  });
  expect(() => catchUp(aState(), aDocument(3, rent))).toThrow('Cloud schedule revision regressed');
  const last = aState({ revision: Number.MAX_SAFE_INTEGER });
  expect(() => catchUp(last, aDocument(5, pay))).toThrow('Schedule revision exhausted');
});

test('a write is confirmed by the very next revision, or a later one that contains it', () => {
  const reply = { ...aDocument(7, rent), appliedRevision: 5 };
  expect(parseWriteReply(reply, saveRent)).toEqual(reply);
  for (const wrong of [{ appliedRevision: 6 }, { revision: 4 }, { appliedRevision: undefined }]) {
    expect(() => parseWriteReply({ ...reply, ...wrong }, saveRent)).toThrow(
      'Invalid schedule acknowledgment',
    );
  }
});

test.each<[ScheduleChoices, string]>([
  [{ rent: 'local' }, 'Choose each schedule explicitly'],
  [{ rent: 'local', pay: 'local' }, 'Selected schedule no longer exists'],
  [{ rent: 'local', lunch: 'omit' }, 'Unknown reconciliation choice'],
])('the choices %j are not enough', (choices, message) => {
  const review = { local: aDocument(3, rent), remote: aDocument(4, pay) };
  expect(() => mergeCopies(aState(), review, choices, newKey)).toThrow(message);
});
