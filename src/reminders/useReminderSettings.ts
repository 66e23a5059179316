import { useFocusEffect } from 'expo-router';
import { useCallback, useEffect, useState } from 'react';
import { useAppTheme } from '@/src/design/appearance';
import { useSingleAction } from '@/src/design/useSingleAction';
import { onForegroundChange } from '@/src/platform/device';
import { hasNotificationPermission } from '@/src/platform/notifications';
import type { ReminderItem } from './collectReminders';
import { markReminderRead, readReminderIds, remindersEnabled, setRemindersEnabled } from './reminderSettings';
import { scheduleUserReminders } from './scheduleReminders';

const missingPermissionMessage = 'Quyền thông báo chưa được cấp trong cài đặt Android.';

/** Returns the user's reminder settings, and functions to change them. */
export function useReminderSettings(owner: string) {
  const { language } = useAppTheme();
  const [enabled, setEnabled] = useState(false);
  const [readIds, setReadIds] = useState<ReadonlySet<string>>(new Set());
  const [loading, setLoading] = useState(true);
  /** The translation key of an error message, or null. */
  const [message, setMessage] = useState<string | null>(null);
  const { busy, run } = useSingleAction<'changeEnabled'>();

  const load = useCallback(() => {
    let isCurrent = true;
    const finishLoading = (change: () => void) => {
      if (!isCurrent) return;
      change();
      setLoading(false);
    };
    setLoading(true);
    Promise.all([remindersEnabled(owner), readReminderIds(owner), hasNotificationPermission()]).then(
      ([remindersOn, ids, hasPermission]) =>
        finishLoading(() => {
          setEnabled(remindersOn);
          // The user may have read some reminders while the settings were loading.
          setReadIds((before) => new Set([...before, ...ids]));
          setMessage(remindersOn && !hasPermission ? missingPermissionMessage : null);
        }),
      () => finishLoading(() => setMessage('Không tải được cài đặt thông báo trên thiết bị.')),
    );
    return () => {
      isCurrent = false;
    };
  }, [owner]);
  useFocusEffect(load);

  useEffect(
    () =>
      onForegroundChange(async (foreground) => {
        // The user may have just allowed notifications in the phone's settings.
        if (!foreground || !(await hasNotificationPermission())) return;
        setMessage((shown) => (shown === missingPermissionMessage ? null : shown));
      }),
    [],
  );

  return {
    enabled,
    readIds,
    message,
    busy: loading || busy !== null,

    changeEnabled: (on: boolean, reminders: ReminderItem[]) =>
      run('changeEnabled', async () => {
        setMessage(null);
        try {
          if (!(await setRemindersEnabled(owner, on, language))) return setMessage(missingPermissionMessage);
          setEnabled(on);
          // Scheduling continues even if the user leaves the screen.
          if (on) await scheduleUserReminders(owner, reminders, undefined, language);
        } catch {
          setMessage('Không cập nhật được lịch nhắc. Hãy thử lại.');
        }
      }),

    async markRead(id: string) {
      try {
        await markReminderRead(owner, id);
        setReadIds((before) => new Set(before).add(id));
      } catch {
        setMessage('Không đánh dấu đã đọc được.');
      }
    },
  };
}
