import type { Language } from '@/src/i18n/languages';
import { createLock } from '@/src/platform/locks';

type IsCurrent = () => boolean;

interface NoticeServices {
  /** The ids of the notices that were delivered already, oldest first. */
  read(owner: string): Promise<string[]>;
  save(owner: string, ids: string[]): Promise<void>;
  /** Shows one notice at once, and takes it back when the caller has moved on meanwhile. */
  show(owner: string, id: string, isCurrent: IsCurrent, language: Language): Promise<void>;
}

/** A pocket and the month in which it ran low. */
const noticeId = /^budget:[A-Za-z0-9_-]+:\d{4}-(0[1-9]|1[0-2])$/;
const mostRemembered = 500;

/** Tells of each pocket that runs low once a month, however often it is asked to. */
export function createBudgetNoticeDelivery({ read, save, show }: NoticeServices) {
  const inTurn = createLock();
  /** Holds even what could not be saved: nobody is told twice while the app runs. */
  const delivered = new Map<string, Set<string>>();

  return {
    /** Of the ids of all reminders, those of pockets count. */
    deliver: (
      owner: string,
      ids: string[],
      isCurrent: IsCurrent = () => true,
      language: Language = 'vi',
    ): Promise<void> =>
      inTurn(async () => {
        if (!isCurrent()) return;
        const stored = await read(owner);
        const known = new Set([...(delivered.get(owner) ?? []), ...stored]);
        delivered.set(owner, known);
        const remember = () => save(owner, [...known].slice(-mostRemembered));
        if (known.size > stored.length) await remember();

        for (const id of new Set(ids)) {
          if (!isCurrent()) return;
          if (!noticeId.test(id) || known.has(id)) continue;
          await show(owner, id, isCurrent, language);
          known.add(id);
          await remember();
        }
      }),

    forgetOwner(owner: string): void {
      delivered.delete(owner);
    },
  };
}

interface Scheduling {
  schedule(id: string): Promise<void>;
  cancel(id: string): Promise<void>;
}

/** Gives whether the reminder stands: one whose owner has left meanwhile is taken back. */
export async function scheduleOwnedReminder(
  id: string,
  isCurrent: IsCurrent,
  { schedule, cancel }: Scheduling,
): Promise<boolean> {
  if (!isCurrent()) return false;
  await schedule(id);
  if (isCurrent()) return true;
  await cancel(id);
  return false;
}
