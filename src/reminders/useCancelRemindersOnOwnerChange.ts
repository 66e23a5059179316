import { useEffect, useRef } from 'react';
import { useOwner } from '@/src/session/useOwner';
import { cancelAllReminders } from './scheduleReminders';

/** Cancels the previous user's reminders after a sign-out. Use it in a component that is always mounted. */
export function useCancelRemindersOnOwnerChange(): void {
  const owner = useOwner();
  const lastOwner = useRef(owner);
  useEffect(() => {
    const previousOwner = lastOwner.current;
    lastOwner.current = owner;
    if (previousOwner && previousOwner !== owner) cancelAllReminders(previousOwner).catch(() => {});
  }, [owner]);
}
