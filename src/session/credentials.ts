import { normalizePhoneNumber } from './phoneNumbers';

export type LoginCredentials = { email: string; password: string } | { phone: string; password: string };

export const vietnameseImeMessage =
  'Có chữ tiếng Việt có dấu (do bộ gõ Telex/VNI). Hãy tắt gõ tiếng Việt rồi nhập lại.';

const emailPattern = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

/** Returns true if the text contains accented letters, which some keyboards insert by mistake. */
export const hasAccentedInput = (text: string) => /[^ -~]/.test(text.trim());

export function validateEmail(text: string): string | null {
  if (hasAccentedInput(text)) return vietnameseImeMessage;
  return emailPattern.test(text.trim()) ? null : 'Email chưa hợp lệ.';
}

/** Returns the sign-in data for an email address or a phone number. Throws an error if `identifier` is neither. */
export function passwordLoginCredentials(identifier: string, password: string): LoginCredentials {
  const message = 'Email hoặc số điện thoại không hợp lệ.';
  const trimmedIdentifier = identifier.trim();
  if (trimmedIdentifier.includes('@')) {
    if (trimmedIdentifier.length > 254 || !emailPattern.test(trimmedIdentifier)) throw new Error(message);
    return { email: trimmedIdentifier.toLowerCase(), password };
  }
  try {
    return { phone: normalizePhoneNumber(trimmedIdentifier), password };
  } catch {
    throw new Error(message);
  }
}
