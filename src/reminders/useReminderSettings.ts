import { useFocusEffect } from 'expo-router';
import { useCallback, useEffect, useState } from 'react';
import { useAppTheme } from '@/src/design/appearance';
import { useSingleAction } from '@/src/design/useSingleAction';
import { onForegroundChange } from '@/src/platform/device';
import { hasNotificationPermission } from '@/src/platform/notifications';
import type { ReminderItem } from './collectReminders';
import { markReminderRead, readReminderIds, remindersEnabled, setRemindersEnabled } from './reminderSettings';
import { scheduleUserReminders } from './scheduleReminders';

const notAllowed = 'Quyền thông báo chưa được cấp trong cài đặt Android.';

/** Whether the owner is reminded, and what they have read; both are loaded anew each time the screen gets the focus. */
export function useReminderSettings(owner: string) {
  const { language } = useAppTheme();
  const [enabled, setEnabled] = useState(false);
  const [read, setRead] = useState<ReadonlySet<string>>(new Set());
  const [loading, setLoading] = useState(true);
  /** A key of the texts. */
  const [message, setMessage] = useState<string | null>(null);
  const { busy, run } = useSingleAction<'turn'>();

  const load = useCallback(() => {
    let wanted = true;
    const end = (change: () => void) => {
      if (!wanted) return;
      change();
      setLoading(false);
    };
    setLoading(true);
    Promise.all([remindersEnabled(owner), readReminderIds(owner), hasNotificationPermission()]).then(
      ([isOn, ids, allowed]) =>
        end(() => {
          setEnabled(isOn);
          // Somebody may have read more meanwhile.
          setRead((before) => new Set([...before, ...ids]));
          setMessage(isOn && !allowed ? notAllowed : null);
        }),
      () => end(() => setMessage('Không tải được cài đặt thông báo trên thiết bị.')),
    );
    return () => {
      wanted = false;
    };
  }, [owner]);
  useFocusEffect(load);

  useEffect(
    () =>
      onForegroundChange(async (foreground) => {
        // The person may come back from the very settings that the sentence names.
        if (!foreground || !(await hasNotificationPermission())) return;
        setMessage((shown) => (shown === notAllowed ? null : shown));
      }),
    [],
  );

  return {
    enabled,
    read,
    message,
    busy: loading || busy !== null,

    turn: (on: boolean, reminders: ReminderItem[]) =>
      run('turn', async () => {
        setMessage(null);
        try {
          if (!(await setRemindersEnabled(owner, on, language))) return setMessage(notAllowed);
          setEnabled(on);
          // To its end, even when the person leaves the screen at once.
          if (on) await scheduleUserReminders(owner, reminders, undefined, language);
        } catch {
          setMessage('Không cập nhật được lịch nhắc. Hãy thử lại.');
        }
      }),

    async markRead(id: string) {
      try {
        await markReminderRead(owner, id);
        setRead((before) => new Set(before).add(id));
      } catch {
        setMessage('Không đánh dấu đã đọc được.');
      }
    },
  };
}
