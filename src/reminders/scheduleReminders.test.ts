import { retireOfflineCacheOwner } from '@/src/vault/ownerAccess';
import { ownerPreferenceKeys } from '@/src/vault/ownerPreferences';
import { notificationCentre } from '@/testing/platform/notifications';
import { storedSecrets } from '@/testing/platform/secrets';
import { lanId, minhId } from '@/testing/WithAuth';
import type { ReminderItem } from './collectReminders';
import { markReminderRead, readReminderIds, remindersEnabled, setRemindersEnabled } from './reminderSettings';
import { scheduleUserReminders, silenceReminders } from './scheduleReminders';

const hour = 3_600_000;
const reminder = (id: string, hours: number | null): ReminderItem => ({
  id,
  label: 'Tiền điện 450.000 ₫',
  dueAt: new Date().toISOString(),
  notifyAt: hours && Date.now() + hours * hour,
});
const { scheduled, shown, channels } = notificationCentre;
const ringing = () => [...scheduled.keys()];
const low = reminder('budget:food:2026-03', null);

beforeEach(() => {
  for (const store of [scheduled, shown, channels, storedSecrets]) store.clear();
  Object.assign(notificationCentre, { permission: true, grants: true });
});

test('the phone rings for the 50 that come next, without a word about money', async () => {
  await setRemindersEnabled(lanId, true);
  const items = Array.from({ length: 60 }, (_, index) => reminder(`bill:${index}`, 60 - index));
  await scheduleUserReminders(lanId, [reminder('past', -1), ...items, low]);
  expect(ringing()).toEqual(Array.from({ length: 50 }, (_, index) => `tandry-${lanId}-bill:${59 - index}`));
  expect([...shown.keys()]).toEqual([`tandry-${lanId}-${low.id}`]);
  for (const { title, body, channelId } of [...scheduled.values(), ...shown.values()]) {
    expect(title + body).not.toMatch(/\d|điện/);
    expect(channels.get(channelId)).toMatchObject({ name: 'Nhắc việc TanDry', privateOnLockScreen: true });
  }

  await scheduleUserReminders(lanId, [reminder('bill:new', 1), low], undefined, 'en');
  expect(ringing()).toEqual([`tandry-${lanId}-bill:new`]);
  expect(scheduled.get(`tandry-${lanId}-bill:new`)!.title).toBe('TanDry · Reminder');
  expect(channels.get('tandry-reminders')!.name).toBe('TanDry reminders');
});

test('a reminder that Android delivers late outlasts the opening of the app, unless the bill was paid', async () => {
  await setRemindersEnabled(lanId, true);
  await scheduleUserReminders(lanId, [reminder('bill:rent', 1)]);
  for (const late of [null, -1]) {
    await scheduleUserReminders(lanId, [reminder('bill:rent', late)]);
    expect(ringing()).toEqual([`tandry-${lanId}-bill:rent`]);
  }
  await scheduleUserReminders(lanId, []);
  expect(ringing()).toEqual([]);
});

test('nothing rings for somebody who refuses, or turns reminders off', async () => {
  Object.assign(notificationCentre, { permission: false, grants: false });
  expect(await setRemindersEnabled(lanId, true)).toBe(false);
  expect(await remindersEnabled(lanId)).toBe(false);
  await scheduleUserReminders(lanId, [reminder('bill', 1), low]);
  expect([...ringing(), ...shown.keys()]).toEqual([]);

  notificationCentre.grants = true;
  for (const owner of [lanId, minhId]) {
    await setRemindersEnabled(owner, true);
    await scheduleUserReminders(owner, [reminder('bill', 1), low]);
  }
  expect(await setRemindersEnabled(lanId, false)).toBe(true);
  expect([...ringing(), ...shown.keys()]).toEqual([`tandry-${minhId}-bill`, `tandry-${minhId}-${low.id}`]);
});

test('a run that is overtaken stops, and nothing is left of somebody who leaves in the middle of one', async () => {
  await setRemindersEnabled(lanId, true);
  const runs = [
    scheduleUserReminders(lanId, [reminder('one', 1), reminder('two', 2), low], () => scheduled.size === 0),
    scheduleUserReminders(lanId, [reminder('three', 3), low]),
    silenceReminders(lanId),
  ];
  await runs[0];
  expect(ringing()).toEqual([]);
  await Promise.all(runs);
  expect([...ringing(), ...shown.keys()]).toEqual([]);
});

test('an account that is being deleted does not hold up the next one', async () => {
  const gone = '3d813cbb-47fb-32ba-91df-831e1593ac29';
  await setRemindersEnabled(minhId, true);
  await retireOfflineCacheOwner(gone);
  const refused = scheduleUserReminders(gone, [reminder('bill', 1)]);
  const next = scheduleUserReminders(minhId, [reminder('bill', 1)]);
  await expect(refused).rejects.toThrow('Owner cache is retired');
  await next;
  expect(ringing()).toEqual([`tandry-${minhId}-bill`]);
});

test('the last 500 that were read are remembered, also after damage', async () => {
  const { reminderRead } = ownerPreferenceKeys(lanId);
  storedSecrets.set(reminderRead, '{"no":"list"}');
  expect(await readReminderIds(lanId)).toEqual([]);
  const many = Array.from({ length: 500 }, (_, index) => `bill:${index}`);
  storedSecrets.set(reminderRead, JSON.stringify([7, ...many]));
  await markReminderRead(lanId, 'bill:0');
  expect(await readReminderIds(lanId)).toEqual(many);
  await markReminderRead(lanId, 'bill:500');
  expect(await readReminderIds(lanId)).toEqual([...many.slice(1), 'bill:500']);
});
