export const vietnamPhonePrefix = '+84';
export const invalidLocalPhoneMessage =
  'Số điện thoại chưa đúng. Nhập 10 số bắt đầu bằng 0 hoặc 9 số sau +84.';

/** Matches a Vietnamese mobile number without the 0 at the start. */
const mobilePattern = /^[35789]\d{8}$/;

/** Converts a phone number to the international format. Throws an error if the number is invalid. */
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

/** Removes everything except digits from the phone number. */
export const sanitizeLocalPhoneInput = (text: string) => text.replace(/\D/g, '').slice(0, 11);

/** Converts a Vietnamese phone number to the international format. Returns null if the number is invalid. */
export function vietnamPhoneToE164(text: string): string | null {
  const digits = text.replace(/\D/g, '');
  const localNumber =
    digits.length === 11 && digits.startsWith('84') ? digits.slice(2) : digits.replace(/^0/, '');
  return mobilePattern.test(localNumber) ? `+84${localNumber}` : null;
}

export const formatVietnamPhone = (e164: string) =>
  e164.replace(/^\+84(\d{3})(\d{3})(\d{3})$/, '+84 $1 $2 $3');
