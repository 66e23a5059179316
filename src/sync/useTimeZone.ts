import { knownTimeZone } from '@/src/ledger/zoneDays';
import { useProfile } from './ProfileProvider';

/** The zone in which a person's days and months are told. */
export const useTimeZone = (): string => knownTimeZone(useProfile().profile?.timezone);
