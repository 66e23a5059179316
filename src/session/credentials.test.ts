import { passwordLoginCredentials, validateEmail, vietnameseImeMessage } from './credentials';
import { newPasswordIssue, passwordRuleChecks, passwordSymbols } from './passwordRules';
import { formatVietnamPhone, normalizePhoneNumber, vietnamPhoneToE164 } from './phoneNumbers';

test.each([
  ['0912 345.678', '+84912345678'],
  ['+84 (912) 345-678', '+84912345678'],
  ['+12025550123', '+12025550123'],
  ['0212345678', null], // a landline number
  ['+84212345678', null],
  ['912345678', null],
  ['+0912345678', null],
  ['+1234567', null],
  ['+1234567890123456', null],
])('converts the phone number "%s" to %s', (typed, number) => {
  if (number) expect(normalizePhoneNumber(typed)).toBe(number);
  else expect(() => normalizePhoneNumber(typed)).toThrow('Số điện thoại không hợp lệ.');
});

test.each([
  ['912 345 678', '+84912345678'],
  ['0912345678', '+84912345678'],
  ['84912345678', '+84912345678'],
  ['845678901', '+84845678901'], // nine digits that start with 84
  ['8491234567', null],
  ['012345678', null],
  ['412345678', null],
])('converts the Vietnamese phone number "%s" to %s', (typed, number) => {
  expect(vietnamPhoneToE164(typed)).toBe(number);
});

test('shows a phone number in groups of three digits', () => {
  expect(formatVietnamPhone('+84912345678')).toBe('+84 912 345 678');
  expect(formatVietnamPhone('+12025550123')).toBe('+12025550123');
});

test('the user can sign in with an email address or phone number', () => {
  expect(passwordLoginCredentials(' An@Example.COM ', ' p ')).toEqual({
    email: 'an@example.com',
    password: ' p ',
  });
  expect(passwordLoginCredentials('0912345678', 'p')).toEqual({ phone: '+84912345678', password: 'p' });
  for (const wrong of ['912345678', 'an@example', `${'a'.repeat(243)}@example.com`, '']) {
    expect(() => passwordLoginCredentials(wrong, 'p')).toThrow('Email hoặc số điện thoại không hợp lệ.');
  }
});

test.each([
  [' an@example.com ', null],
  ['ân@example.com', vietnameseImeMessage],
  ['an@example', 'Email chưa hợp lệ.'],
  ['an@@example.com', 'Email chưa hợp lệ.'],
])('checks whether the email address "%s" is valid', (typed, issue) => {
  expect(validateEmail(typed)).toBe(issue);
});

test.each([
  ['Abcdefghij1!', ''],
  ['Abcdefghi1!', 'length'],
  ['abcdefghij1!', 'mixedCase'],
  ['Ébcdefghij1!', 'mixedCase'],
  ['Abcdefghijk!', 'digit'],
  ['Abcdefghij1 ', 'symbol'],
  ['Abcdefghi1🙂', 'symbol'],
])('checks whether the password "%s" is allowed', (password, broken) => {
  const rules = Object.entries(passwordRuleChecks(password));
  expect(rules.flatMap(([rule, met]) => (met ? [] : rule)).join()).toBe(broken);
});

test('shows only the first problem of an invalid password', () => {
  expect(passwordSymbols).toHaveLength(32);
  expect(newPasswordIssue('Short1!', 'other')).toBe('Mật khẩu cần ít nhất 12 ký tự.');
  expect(newPasswordIssue('abcdefghijkl', 'other')).toMatch('chữ hoa, chữ thường');
  expect(newPasswordIssue('Abcdefghij1!', 'Abcdefghij1! ')).toBe('Mật khẩu xác nhận không khớp.');
  expect(newPasswordIssue('Abcdefghij1!', 'Abcdefghij1!')).toBeNull();
});
