import { useEffect, useRef } from 'react';
import { useOwner } from '@/src/session/useOwner';
import { silenceReminders } from './scheduleReminders';

/**
 * Silences the reminders of whoever leaves. Belongs above all gates: they take the rest of the app away for a while,
 * and so does Android, but the person is still there and wants to be reminded.
 */
export function useSilenceAfterLeaving(): void {
  const owner = useOwner();
  const last = useRef(owner);
  useEffect(() => {
    const left = last.current;
    last.current = owner;
    if (left && left !== owner) silenceReminders(left).catch(() => {});
  }, [owner]);
}
