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
  // Reminders are scheduled only after all lists are loaded.
  const areRecordsLoaded = billsLoaded && subscriptionsLoaded && keepsakes !== null;

  const latestReminders = useRef(reminders);
  useEffect(() => {
    if (!areRecordsLoaded) return;
    latestReminders.current = reminders;
    // Scheduling stops when there are newer reminders.
    const hasLatestReminders = () => latestReminders.current === reminders;
    scheduleUserReminders(owner, reminders, hasLatestReminders, language).catch(() => {});
  }, [owner, areRecordsLoaded, reminders, language]);
  return null;
}
