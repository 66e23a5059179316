import type { PhoneAuthDriver } from '@/src/platform/phoneAuth';

let phoneAuthDriver: PhoneAuthDriver | null = null;

/** Sets the function that verifies phone numbers. Null means that the app has none. */
export function setPhoneAuthDriver(next: PhoneAuthDriver | null): void {
  phoneAuthDriver = next;
}

export const getPhoneAuthDriver = (): PhoneAuthDriver | null => phoneAuthDriver;
