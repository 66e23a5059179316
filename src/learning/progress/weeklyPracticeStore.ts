import type { OwnerStorage } from '@/src/vault/ownerDocument';
import { parseCloudWeeks } from './cloudRecords';
import { createLearningDocumentStore } from './learningDocument';
import { completeWeeklyPractice, parseWeeklyPractice, type WeeklyPracticeEvent } from './weeklyPractice';

/** Stores the completed and skipped practice weeks of each owner. */
export function createWeeklyPracticeStore(storage: OwnerStorage) {
  const practiceDocumentStore = createLearningDocumentStore(storage, parseWeeklyPractice);

  const recordWeeks = async (owner: string, weeks: Pick<WeeklyPracticeEvent, 'weekStart' | 'skipped'>[]) => {
    const { events } = await practiceDocumentStore.change(owner, (document) => ({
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
    load: async (owner: string): Promise<WeeklyPracticeEvent[]> =>
      (await practiceDocumentStore.load(owner)).events,

    record: (owner: string, weekStart: string, skipped: boolean) =>
      recordWeeks(owner, [{ weekStart, skipped }]),

    /** Adds weeks from the server. A week that is completed on this device stays completed. */
    async mergeVerified(owner: string, cloudWeeks: unknown) {
      return recordWeeks(owner, parseCloudWeeks(cloudWeeks, owner));
    },

    subscribe: practiceDocumentStore.subscribe,
  };
}
