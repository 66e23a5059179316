import { act, render } from '@testing-library/react-native';
import { fakeNotifications } from '@/testing/platform/notifications';
import { createSession, lanId, minhId, WithAuth } from '@/testing/WithAuth';
import { getNotificationId, reminderChannelId } from './reminderNotification';
import { useCancelRemindersOnOwnerChange } from './useCancelRemindersOnOwnerChange';

function TestComponent() {
  useCancelRemindersOnOwnerChange();
  return null;
}
const appFor = (owner: string) => (
  <WithAuth session={createSession(owner)}>
    <TestComponent />
  </WithAuth>
);

test('cancels the reminders when the user signs out', async () => {
  const { scheduled, shown } = fakeNotifications;
  for (const owner of [lanId, minhId]) {
    const notification = {
      id: getNotificationId(owner, 'bill'),
      title: '',
      body: '',
      channelId: reminderChannelId,
    };
    scheduled.set(notification.id, { ...notification, at: new Date() });
    shown.set(notification.id, notification);
  }
  await (await render(appFor(lanId))).unmount();
  expect(scheduled.size).toBe(2);

  const { rerender } = await render(appFor(lanId));
  await rerender(appFor(minhId));
  await act(async () => {});
  expect([...scheduled.keys(), ...shown.keys()]).toEqual(Array(2).fill(getNotificationId(minhId, 'bill')));
});
