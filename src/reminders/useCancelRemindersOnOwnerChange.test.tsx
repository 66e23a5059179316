import { act, render } from '@testing-library/react-native';
import { notificationCentre } from '@/testing/platform/notifications';
import { createSession, lanId, minhId, WithAuth } from '@/testing/WithAuth';
import { notificationId, reminderChannel } from './reminderNotification';
import { useSilenceAfterLeaving } from './useCancelRemindersOnOwnerChange';

function Gatekeeper() {
  useSilenceAfterLeaving();
  return null;
}
const usedBy = (owner: string) => (
  <WithAuth session={createSession(owner)}>
    <Gatekeeper />
  </WithAuth>
);

test('reminders outlast the app, but not their owner', async () => {
  const { scheduled, shown } = notificationCentre;
  for (const owner of [lanId, minhId]) {
    const notification = {
      id: notificationId(owner, 'bill'),
      title: '',
      body: '',
      channelId: reminderChannel,
    };
    scheduled.set(notification.id, { ...notification, at: new Date() });
    shown.set(notification.id, notification);
  }
  await (await render(usedBy(lanId))).unmount();
  expect(scheduled.size).toBe(2);

  const { rerender } = await render(usedBy(lanId));
  await rerender(usedBy(minhId));
  await act(async () => {});
  expect([...scheduled.keys(), ...shown.keys()]).toEqual(Array(2).fill(notificationId(minhId, 'bill')));
});
