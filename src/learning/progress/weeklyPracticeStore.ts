import type { OwnerStorage } from '@/src/vault/ownerDocument';
import { parseCloudWeeks } from './cloudRecords';
import { createLearningDocument } from './learningDocument';
import { completeWeeklyPractice, parseWeeklyPractice, type WeeklyPracticeEvent } from './weeklyPractice';

/** Stores the practice weeks of each owner. */
export function createWeeklyPracticeStore(storage: OwnerStorage) {
  const documents = createLearningDocument(storage, parseWeeklyPractice);

  const recordWeeks = async (owner: string, weeks: Pick<WeeklyPracticeEvent, 'weekStart' | 'skipped'>[]) => {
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
      recordWeeks(owner, [{ weekStart, skipped }]),

    /** Adds the weeks from the server. A completed week stays completed, even if the server has it as skipped. */
    async mergeVerified(owner: string, cloudWeeks: unknown) {
      return recordWeeks(owner, parseCloudWeeks(cloudWeeks, owner));
    },

    subscribe: documents.subscribe,
  };
}
