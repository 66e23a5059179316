import { retireOfflineCacheOwner } from '@/src/vault/ownerAccess';
import { ownerPreferenceKeys } from '@/src/vault/ownerPreferences';
import { fakeNotifications } from '@/testing/platform/notifications';
import { storedSecrets } from '@/testing/platform/secrets';
import { lanId, minhId } from '@/testing/WithAuth';
import type { ReminderItem } from './collectReminders';
import { markReminderRead, readReminderIds, remindersEnabled, setRemindersEnabled } from './reminderSettings';
import { cancelAllReminders, scheduleUserReminders } from './scheduleReminders';

const hour = 3_600_000;
const reminder = (id: string, hours: number | null): ReminderItem => ({
  id,
  label: 'Tiền điện 450.000 ₫',
  dueAt: new Date().toISOString(),
  notifyAt: hours && Date.now() + hours * hour,
});
const { scheduled, shown, channels } = fakeNotifications;
const scheduledIds = () => [...scheduled.keys()];
const budgetReminder = reminder('budget:food:2026-03', null);

beforeEach(() => {
  for (const store of [scheduled, shown, channels, storedSecrets]) store.clear();
  Object.assign(fakeNotifications, { permission: true, grants: true });
});

test('shows no names or amounts in notifications', async () => {
  await setRemindersEnabled(lanId, true);
  const items = Array.from({ length: 60 }, (_, index) => reminder(`bill:${index}`, 60 - index));
  await scheduleUserReminders(lanId, [reminder('past', -1), ...items, budgetReminder]);
  expect(scheduledIds()).toEqual(
    Array.from({ length: 50 }, (_, index) => `tandry-${lanId}-bill:${59 - index}`),
  );
  expect([...shown.keys()]).toEqual([`tandry-${lanId}-${budgetReminder.id}`]);
  for (const { title, body, channelId } of [...scheduled.values(), ...shown.values()]) {
    expect(title + body).not.toMatch(/\d|điện/);
    expect(channels.get(channelId)).toMatchObject({ name: 'Nhắc việc TanDry', isPrivateOnLockScreen: true });
  }

  await scheduleUserReminders(lanId, [reminder('bill:new', 1), budgetReminder], undefined, 'en');
  expect(scheduledIds()).toEqual([`tandry-${lanId}-bill:new`]);
  expect(scheduled.get(`tandry-${lanId}-bill:new`)!.title).toBe('TanDry · Reminder');
  expect(channels.get('tandry-reminders')!.name).toBe('TanDry reminders');
});

test('cancels the reminder for a paid bill', async () => {
  await setRemindersEnabled(lanId, true);
  await scheduleUserReminders(lanId, [reminder('bill:rent', 1)]);
  for (const hours of [null, -1]) {
    await scheduleUserReminders(lanId, [reminder('bill:rent', hours)]);
    expect(scheduledIds()).toEqual([`tandry-${lanId}-bill:rent`]);
  }
  await scheduleUserReminders(lanId, []);
  expect(scheduledIds()).toEqual([]);
});

test('shows no notifications without permission', async () => {
  Object.assign(fakeNotifications, { permission: false, grants: false });
  expect(await setRemindersEnabled(lanId, true)).toBe(false);
  expect(await remindersEnabled(lanId)).toBe(false);
  await scheduleUserReminders(lanId, [reminder('bill', 1), budgetReminder]);
  expect([...scheduledIds(), ...shown.keys()]).toEqual([]);

  fakeNotifications.grants = true;
  for (const owner of [lanId, minhId]) {
    await setRemindersEnabled(owner, true);
    await scheduleUserReminders(owner, [reminder('bill', 1), budgetReminder]);
  }
  expect(await setRemindersEnabled(lanId, false)).toBe(true);
  expect([...scheduledIds(), ...shown.keys()]).toEqual([
    `tandry-${minhId}-bill`,
    `tandry-${minhId}-${budgetReminder.id}`,
  ]);
});

test('cancels all reminders when the user signs out', async () => {
  await setRemindersEnabled(lanId, true);
  const calls = [
    scheduleUserReminders(
      lanId,
      [reminder('one', 1), reminder('two', 2), budgetReminder],
      () => scheduled.size === 0,
    ),
    scheduleUserReminders(lanId, [reminder('three', 3), budgetReminder]),
    cancelAllReminders(lanId),
  ];
  await calls[0];
  expect(scheduledIds()).toEqual([]);
  await Promise.all(calls);
  expect([...scheduledIds(), ...shown.keys()]).toEqual([]);
});

test('schedules no reminders for a deleted account', async () => {
  const retiredOwner = '3d813cbb-47fb-32ba-91df-831e1593ac29';
  await setRemindersEnabled(minhId, true);
  await retireOfflineCacheOwner(retiredOwner);
  const retiredOwnerCall = scheduleUserReminders(retiredOwner, [reminder('bill', 1)]);
  const otherOwnerCall = scheduleUserReminders(minhId, [reminder('bill', 1)]);
  await expect(retiredOwnerCall).rejects.toThrow('Owner cache is retired');
  await otherOwnerCall;
  expect(scheduledIds()).toEqual([`tandry-${minhId}-bill`]);
});

test('remembers which reminders the user has read', async () => {
  const { reminderRead } = ownerPreferenceKeys(lanId);
  storedSecrets.set(reminderRead, '{"no":"list"}');
  expect(await readReminderIds(lanId)).toEqual([]);
  const manyIds = Array.from({ length: 500 }, (_, index) => `bill:${index}`);
  storedSecrets.set(reminderRead, JSON.stringify([7, ...manyIds]));
  await markReminderRead(lanId, 'bill:0');
  expect(await readReminderIds(lanId)).toEqual(manyIds);
  await markReminderRead(lanId, 'bill:500');
  expect(await readReminderIds(lanId)).toEqual([...manyIds.slice(1), 'bill:500']);
});
