import { getValidTimeZone } from '@/src/ledger/timeZoneDays';
import { useProfile } from './ProfileProvider';

/** Returns the user's time zone, which decides when a day or month begins. */
export const useTimeZone = (): string => getValidTimeZone(useProfile().profile?.timezone);
