import type { PhoneAuthDriver } from '@/src/platform/phoneAuth';

let driver: PhoneAuthDriver | null = null;

/** Sets the driver that the app uses. Null means that the build has none. */
export function setPhoneProofDriver(next: PhoneAuthDriver | null): void {
  driver = next;
}

export const getPhoneAuthDriver = (): PhoneAuthDriver | null => driver;
