import { act, renderHook, waitFor } from '@testing-library/react-native';
import { useEffect as mockUseEffect } from 'react';
import { AppAppearanceProvider } from '@/src/design/appearance';
import { moveToForeground } from '@/testing/platform/device';
import { notificationCentre } from '@/testing/platform/notifications';
import { lanId } from '@/testing/WithAuth';
import { setRemindersEnabled } from './reminderSettings';
import { useReminderSettings } from './useReminderSettings';

jest.mock('expo-router', () => ({
  useFocusEffect: (visit: () => void) => mockUseEffect(visit, [visit]),
}));

test('says that the phone shows no notifications, until it is allowed in the settings', async () => {
  await setRemindersEnabled(lanId, true);
  notificationCentre.permission = false;
  const { result } = await renderHook(() => useReminderSettings(lanId), { wrapper: AppAppearanceProvider });
  await waitFor(() => expect(result.current.message).toMatch('Quyền thông báo chưa được cấp'));

  const comeBack = () => act(async () => moveToForeground(true));
  await comeBack();
  expect(result.current.message).not.toBeNull();
  notificationCentre.permission = true;
  await comeBack();
  expect(result.current).toMatchObject({ message: null, enabled: true });
});
