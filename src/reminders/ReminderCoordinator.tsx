import { useEffect, useRef } from 'react';
import { useAppTheme } from '@/src/design/appearance';
import { useOwner } from '@/src/session/useOwner';
import { useBills } from '@/src/sync/BillsProvider';
import { useSubscriptions } from '@/src/sync/SubscriptionsProvider';
import { useSync } from '@/src/sync/SyncProvider';
import type { ReminderKeepsake } from './collectReminders';
import { scheduleUserReminders } from './scheduleReminders';
import { useReminderKeepsakes } from './useReminderKeepsakes';
import { useReminders } from './useReminders';

const noKeepsakes: ReminderKeepsake[] = [];

/** Schedules the reminders again whenever the user's records change. Renders nothing. */
export function ReminderCoordinator() {
  const owner = useOwner();
  return owner ? <ReminderScheduler key={owner} owner={owner} /> : null;
}

function ReminderScheduler({ owner }: { owner: string }) {
  const { language } = useAppTheme();
  const { loaded: billsLoaded } = useBills();
  const { loaded: subscriptionsLoaded } = useSubscriptions();
  const keepsakes = useReminderKeepsakes(owner, useSync().realtimeConnection === 'connected');
  const { reminders } = useReminders(keepsakes ?? noKeepsakes);
  // Until all lists are loaded, scheduling would cancel the reminders of the missing records.
  const isLoaded = billsLoaded && subscriptionsLoaded && keepsakes !== null;

  const latestReminders = useRef(reminders);
  useEffect(() => {
    if (!isLoaded) return;
    latestReminders.current = reminders;
    // Scheduling continues when this component is unmounted. It only stops if there are newer reminders.
    const isLatest = () => latestReminders.current === reminders;
    scheduleUserReminders(owner, reminders, isLatest, language).catch(() => {});
  }, [owner, isLoaded, reminders, language]);
  return null;
}
