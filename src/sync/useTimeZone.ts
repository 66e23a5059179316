import { timeZoneOrDefault } from '@/src/ledger/timeZoneDays';
import { useProfile } from './ProfileProvider';

/** The time zone in which the user's days and months begin. */
export const useTimeZone = (): string => timeZoneOrDefault(useProfile().profile?.timezone);
