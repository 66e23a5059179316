import { useEffect } from 'react';
import { onBackButton } from '@/src/platform/device';

/** Keeps the phone's own back button from leaving a screen whose outcome the person still has to see. */
export function useBlockBackButton(blocked: boolean): void {
  useEffect(() => (blocked ? onBackButton(() => true) : undefined), [blocked]);
}
