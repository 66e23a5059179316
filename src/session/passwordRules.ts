export const passwordMinLength = 12;
export const passwordSymbols = '!"#$%&\'()*+,-./:;<=>?@[\\]^_`{|}~';

/** The rules for a new password, as the user sees them. */
export const passwordRuleLabels = [
  { id: 'length', label: 'Ít nhất 12 ký tự' },
  { id: 'mixedCase', label: 'Có chữ hoa và chữ thường' },
  { id: 'digit', label: 'Có ít nhất một số' },
  { id: 'symbol', label: 'Có ký tự đặc biệt (!@#...)' },
] as const;

export type PasswordRule = (typeof passwordRuleLabels)[number]['id'];

export const passwordRuleChecks = (password: string): Record<PasswordRule, boolean> => ({
  length: password.length >= passwordMinLength,
  mixedCase: /[a-z]/.test(password) && /[A-Z]/.test(password),
  digit: /[0-9]/.test(password),
  symbol: [...password].some((character) => passwordSymbols.includes(character)),
});

export const passwordMeetsRules = (password: string) =>
  Object.values(passwordRuleChecks(password)).every(Boolean);

export function validatePassword(password: string): string | null {
  if (!passwordRuleChecks(password).length) return 'Mật khẩu cần ít nhất 12 ký tự.';
  if (!passwordMeetsRules(password)) return 'Mật khẩu cần chữ hoa, chữ thường, chữ số và ký tự đặc biệt.';
  return null;
}

export const passwordMismatchMessage = 'Mật khẩu xác nhận không khớp.';

export const newPasswordIssue = (password: string, confirmation: string): string | null =>
  validatePassword(password) ?? (confirmation === password ? null : passwordMismatchMessage);
