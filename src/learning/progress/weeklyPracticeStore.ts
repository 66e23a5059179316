import type { OwnerStorage } from '@/src/vault/ownerDocument';
import { parseCloudWeeks } from './cloudRecords';
import { learningDocument } from './learningDocument';
import { completeWeeklyPractice, parseWeeklyPractice, type WeeklyPracticeEvent } from './weeklyPractice';

/** Keeps the weeks in which each owner practised. */
export function createWeeklyPracticeStore(storage: OwnerStorage) {
  const documents = learningDocument(storage, parseWeeklyPractice);

  const recordAll = async (owner: string, weeks: Pick<WeeklyPracticeEvent, 'weekStart' | 'skipped'>[]) => {
    const { events } = await documents.change(owner, (document) => ({
      ...document,
      events: weeks.reduce(
        (events, { weekStart, skipped }) =>
          completeWeeklyPractice(events, { owner, weekStart, action: 'review-records' }, skipped),
        document.events,
      ),
    }));
    return events;
  };

  return {
    load: async (owner: string): Promise<WeeklyPracticeEvent[]> => (await documents.load(owner)).events,

    record: (owner: string, weekStart: string, skipped: boolean) =>
      recordAll(owner, [{ weekStart, skipped }]),

    /** Takes over the weeks that the server knows. None that is done here is turned back. */
    async mergeVerified(owner: string, cloudWeeks: unknown) {
      return recordAll(owner, parseCloudWeeks(cloudWeeks, owner));
    },

    subscribe: documents.subscribe,
  };
}
