import { type Answers, createOnboardingRequest, getStepError } from './answers';

const answers: Answers = {
  name: ' Lan ',
  persona: 'Đi làm',
  goal: 'Hiểu chi tiêu',
  currency: 'VND',
  walletName: ' Tiền mặt ',
  balance: '0',
  consent: true,
};

test.each<[number, Partial<Answers>, string]>([
  [1, { name: '  ' }, 'Hãy nhập tên hiển thị.'],
  [5, { walletName: ' ' }, 'Hãy nhập tên ví.'],
  [6, { balance: '' }, 'Số dư chưa hợp lệ.'],
  [6, { balance: '-1' }, 'Số dư chưa hợp lệ.'],
  [6, { balance: '9000000000001' }, 'Số dư chưa hợp lệ.'],
  [7, { consent: false }, 'Bạn cần xác nhận chính sách dữ liệu.'],
])('shows an error in onboarding step %i for the answer %j', (blockedStep, fields, issue) => {
  const issues = Array.from({ length: 8 }, (_, step) => getStepError(step, { ...answers, ...fields }));
  expect(issues).toEqual(issues.map((_, step) => (step === blockedStep ? issue : null)));
});

test('removes spaces around the answers and converts the balance to a number', () => {
  expect(createOnboardingRequest({ ...answers, balance: '0250000' })).toEqual({
    displayName: 'Lan',
    persona: 'Đi làm',
    goal: 'Hiểu chi tiêu',
    currencyCode: 'VND',
    walletName: 'Tiền mặt',
    openingBalance: 250_000,
  });
});
