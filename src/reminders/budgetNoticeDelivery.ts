import type { Language } from '@/src/i18n/languages';
import { createLock } from '@/src/platform/locks';

type IsCurrent = () => boolean;

interface NoticeServices {
  /** Returns the ids of the notices that the user has already received, oldest first. */
  read(owner: string): Promise<string[]>;
  save(owner: string, ids: string[]): Promise<void>;
  /** Shows a budget notice, and removes it if it is no longer current. */
  show(owner: string, id: string, isCurrent: IsCurrent, language: Language): Promise<void>;
}

/** Matches the id of a budget notice, for example "budget:food:2026-03". */
const budgetNoticeIdPattern = /^budget:[A-Za-z0-9_-]+:\d{4}-(0[1-9]|1[0-2])$/;
const maxStoredNoticeIds = 500;

/** Notifies the user at most once a month about each budget that is nearly spent. */
export function createBudgetNoticeDelivery({ read, save, show }: NoticeServices) {
  const runOneAtATime = createLock();
  /** The ids of the notices that each user has already received. */
  const deliveredIdsByOwner = new Map<string, Set<string>>();

  return {
    /** Shows the budget notices that the user hasn't received yet. */
    deliver: (
      owner: string,
      ids: string[],
      isCurrent: IsCurrent = () => true,
      language: Language = 'vi',
    ): Promise<void> =>
      runOneAtATime(async () => {
        if (!isCurrent()) return;
        const storedIds = await read(owner);
        const deliveredIds = new Set([...(deliveredIdsByOwner.get(owner) ?? []), ...storedIds]);
        deliveredIdsByOwner.set(owner, deliveredIds);
        const saveDeliveredIds = () => save(owner, [...deliveredIds].slice(-maxStoredNoticeIds));
        if (deliveredIds.size > storedIds.length) await saveDeliveredIds();

        for (const id of new Set(ids)) {
          if (!isCurrent()) return;
          if (!budgetNoticeIdPattern.test(id) || deliveredIds.has(id)) continue;
          await show(owner, id, isCurrent, language);
          deliveredIds.add(id);
          await saveDeliveredIds();
        }
      }),

    forgetOwner(owner: string): void {
      deliveredIdsByOwner.delete(owner);
    },
  };
}

interface NoticeScheduler {
  schedule(id: string): Promise<void>;
  cancel(id: string): Promise<void>;
}

/** Schedules a reminder if it is still current. Returns whether the reminder is scheduled. */
export async function scheduleOwnedReminder(
  id: string,
  isCurrent: IsCurrent,
  { schedule, cancel }: NoticeScheduler,
): Promise<boolean> {
  if (!isCurrent()) return false;
  await schedule(id);
  if (isCurrent()) return true;
  await cancel(id);
  return false;
}
