import { useEffect } from 'react';
import { onBackButton } from '@/src/platform/device';

/** Disables the phone's back button while `blocked` is true. */
export function useBlockBackButton(blocked: boolean): void {
  useEffect(() => (blocked ? onBackButton(() => true) : undefined), [blocked]);
}
