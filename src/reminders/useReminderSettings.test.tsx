import { act, renderHook, waitFor } from '@testing-library/react-native';
import { useEffect as mockUseEffect } from 'react';
import { AppAppearanceProvider } from '@/src/design/appearance';
import { setForeground } from '@/testing/platform/device';
import { fakeNotifications } from '@/testing/platform/notifications';
import { lanId } from '@/testing/WithAuth';
import { setRemindersEnabled } from './reminderSettings';
import { useReminderSettings } from './useReminderSettings';

jest.mock('expo-router', () => ({
  useFocusEffect: (visit: () => void) => mockUseEffect(visit, [visit]),
}));

test('tells the user that notifications are not allowed', async () => {
  await setRemindersEnabled(lanId, true);
  fakeNotifications.permission = false;
  const { result } = await renderHook(() => useReminderSettings(lanId), { wrapper: AppAppearanceProvider });
  await waitFor(() => expect(result.current.message).toMatch('Quyền thông báo chưa được cấp'));

  const comeBack = () => act(async () => setForeground(true));
  await comeBack();
  expect(result.current.message).not.toBeNull();
  fakeNotifications.permission = true;
  await comeBack();
  expect(result.current).toMatchObject({ message: null, enabled: true });
});
