export const vietnamPhonePrefix = '+84';
export const invalidLocalPhoneMessage =
  'Số điện thoại chưa đúng. Nhập 10 số bắt đầu bằng 0 hoặc 9 số sau +84.';

/** Matches a Vietnamese mobile number without the leading 0. */
const mobilePattern = /^[35789]\d{8}$/;

/**
 * Converts a phone number to E.164 format. Foreign numbers must start with "+". Throws an error if the number is
 * invalid.
 */
export function normalizePhoneNumber(text: string): string {
  const numberWithoutSeparators = text.replace(/[\s().-]/g, '');
  const e164Number =
    numberWithoutSeparators.startsWith('0') && mobilePattern.test(numberWithoutSeparators.slice(1))
      ? `+84${numberWithoutSeparators.slice(1)}`
      : numberWithoutSeparators;
  const isValidNumber =
    /^\+[1-9]\d{7,14}$/.test(e164Number) &&
    (!e164Number.startsWith('+84') || mobilePattern.test(e164Number.slice(3)));
  if (!isValidNumber) throw new Error('Số điện thoại không hợp lệ.');
  return e164Number;
}

/** Keeps only the digits of a phone number that the user types after the fixed prefix "+84". */
export const sanitizeLocalPhoneInput = (text: string) => text.replace(/\D/g, '').slice(0, 11);

/** Converts a Vietnamese phone number to E.164 format. Returns null if the number is invalid. */
export function vietnamPhoneToE164(text: string): string | null {
  const digits = text.replace(/\D/g, '');
  const localNumber =
    digits.length === 11 && digits.startsWith('84') ? digits.slice(2) : digits.replace(/^0/, '');
  return mobilePattern.test(localNumber) ? `+84${localNumber}` : null;
}

export const formatVietnamPhone = (e164: string) =>
  e164.replace(/^\+84(\d{3})(\d{3})(\d{3})$/, '+84 $1 $2 $3');
