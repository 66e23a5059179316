import { createOnboardingRequest, getStepError, type OnboardingAnswers } from './answers';

const answers: OnboardingAnswers = {
  name: ' Lan ',
  persona: 'Đi làm',
  goal: 'Hiểu chi tiêu',
  currency: 'VND',
  walletName: ' Tiền mặt ',
  balance: '0',
  hasAcceptedPolicy: true,
};

test.each<[number, Partial<OnboardingAnswers>, string]>([
  [1, { name: '  ' }, 'Hãy nhập tên hiển thị.'],
  [5, { walletName: ' ' }, 'Hãy nhập tên ví.'],
  [6, { balance: '' }, 'Số dư chưa hợp lệ.'],
  [6, { balance: '-1' }, 'Số dư chưa hợp lệ.'],
  [6, { balance: '9000000000001' }, 'Số dư chưa hợp lệ.'],
  [7, { hasAcceptedPolicy: false }, 'Bạn cần xác nhận chính sách dữ liệu.'],
])('rejects invalid answers during the onboarding (step %i): %j', (blockedStep, fields, issue) => {
  const issues = Array.from({ length: 8 }, (_, step) => getStepError(step, { ...answers, ...fields }));
  expect(issues).toEqual(issues.map((_, step) => (step === blockedStep ? issue : null)));
});

test('removes unnecessary spaces from the onboarding answers', () => {
  expect(createOnboardingRequest({ ...answers, balance: '0250000' })).toEqual({
    displayName: 'Lan',
    persona: 'Đi làm',
    goal: 'Hiểu chi tiêu',
    currencyCode: 'VND',
    walletName: 'Tiền mặt',
    openingBalance: 250_000,
  });
});
