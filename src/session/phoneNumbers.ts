export const vietnamPhonePrefix = '+84';
export const invalidLocalPhoneMessage =
  'Số điện thoại chưa đúng. Nhập 10 số bắt đầu bằng 0 hoặc 9 số sau +84.';

/** A Vietnamese mobile number without its leading 0. */
const mobile = /^[35789]\d{8}$/;

/** The E.164 form of a number as people write it. Foreign numbers need their "+". */
export function normalizePhoneNumber(text: string): string {
  const bare = text.replace(/[\s().-]/g, '');
  const number = bare.startsWith('0') && mobile.test(bare.slice(1)) ? `+84${bare.slice(1)}` : bare;
  const valid =
    /^\+[1-9]\d{7,14}$/.test(number) && (!number.startsWith('+84') || mobile.test(number.slice(3)));
  if (!valid) throw new Error('Số điện thoại không hợp lệ.');
  return number;
}

/** What a phone field behind the fixed "+84" keeps of the typed text. */
export const sanitizeLocalPhoneInput = (text: string) => text.replace(/\D/g, '').slice(0, 11);

/** The same number may come as 9 digits, with a leading 0, or with a leading 84. */
export function vietnamPhoneToE164(text: string): string | null {
  const digits = text.replace(/\D/g, '');
  const local = digits.length === 11 && digits.startsWith('84') ? digits.slice(2) : digits.replace(/^0/, '');
  return mobile.test(local) ? `+84${local}` : null;
}

export const formatVietnamPhone = (e164: string) =>
  e164.replace(/^\+84(\d{3})(\d{3})(\d{3})$/, '+84 $1 $2 $3');
