import { useProfile } from '@/src/sync/ProfileProvider';
import { dayKeyAt } from './list/dayKeyAt';

const homeZone = 'Asia/Ho_Chi_Minh';

/** The zone in which a person's days and months are told. An older phone doesn't know every zone. */
export function useTimeZone(): string {
  const { profile } = useProfile();
  const timeZone = profile?.timezone || homeZone;
  try {
    dayKeyAt('2000-01-01', timeZone);
    return timeZone;
  } catch {
    return homeZone;
  }
}
