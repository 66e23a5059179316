import type { PhoneAuthDriver } from '@/src/platform/phoneAuth';

let driver: PhoneAuthDriver | null = null;

/** Sets the driver that verifies phone numbers. Null means that the app has none. */
export function setPhoneAuthDriver(next: PhoneAuthDriver | null): void {
  driver = next;
}

export const getPhoneAuthDriver = (): PhoneAuthDriver | null => driver;
