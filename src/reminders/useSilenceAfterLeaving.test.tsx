import { act, render } from '@testing-library/react-native';
import { notificationCentre } from '@/testing/platform/notifications';
import { aSession, lan, minh, UsedBy } from '@/testing/signedIn';
import { notificationId, reminderChannel } from './reminderNotification';
import { useSilenceAfterLeaving } from './useSilenceAfterLeaving';

function Gatekeeper() {
  useSilenceAfterLeaving();
  return null;
}
const usedBy = (owner: string) => (
  <UsedBy session={aSession(owner)}>
    <Gatekeeper />
  </UsedBy>
);

test('reminders outlast the app, but not their owner', async () => {
  const { scheduled, shown } = notificationCentre;
  for (const owner of [lan, minh]) {
    const notification = {
      id: notificationId(owner, 'bill'),
      title: '',
      body: '',
      channelId: reminderChannel,
    };
    scheduled.set(notification.id, { ...notification, at: new Date() });
    shown.set(notification.id, notification);
  }
  await (await render(usedBy(lan))).unmount();
  expect(scheduled.size).toBe(2);

  const { rerender } = await render(usedBy(lan));
  await rerender(usedBy(minh));
  await act(async () => {});
  expect([...scheduled.keys(), ...shown.keys()]).toEqual(Array(2).fill(notificationId(minh, 'bill')));
});
