import { normalizePhoneNumber } from './phoneNumbers';

export type LoginCredentials = { email: string; password: string } | { phone: string; password: string };

export const vietnameseImeMessage =
  'Có chữ tiếng Việt có dấu (do bộ gõ Telex/VNI). Hãy tắt gõ tiếng Việt rồi nhập lại.';

const address = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

/** Telex and VNI turn letters into accented ones where only plain ones can be right. */
export const hasAccentedInput = (text: string) => /[^ -~]/.test(text.trim());

export function validateEmail(text: string): string | null {
  if (hasAccentedInput(text)) return vietnameseImeMessage;
  return address.test(text.trim()) ? null : 'Email chưa hợp lệ.';
}

/** Tells an e-mail address from a phone number. The password stays exactly as typed. */
export function passwordLoginCredentials(identifier: string, password: string): LoginCredentials {
  const refusal = 'Email hoặc số điện thoại không hợp lệ.';
  const text = identifier.trim();
  if (text.includes('@')) {
    if (text.length > 254 || !address.test(text)) throw new Error(refusal);
    return { email: text.toLowerCase(), password };
  }
  try {
    return { phone: normalizePhoneNumber(text), password };
  } catch {
    throw new Error(refusal);
  }
}
