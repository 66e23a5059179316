import type { PhoneProofDriver } from '@/src/platform/phoneAuth';

let driver: PhoneProofDriver | null = null;

/** The driver that the app finds; null for a build without one. */
export function setPhoneProof(next: PhoneProofDriver | null): void {
  driver = next;
}

export const getPhoneProofDriver = (): PhoneProofDriver | null => driver;
