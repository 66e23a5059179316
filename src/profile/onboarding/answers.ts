import { parseBalance } from '@/src/ledger/money';
import type { OnboardingRequest } from '@/src/ledger/writeRequests';

/** The answers that the user can choose. They are always stored in Vietnamese. */
export const personaChoices = ['Đi làm', 'Sinh viên', 'Tự do', 'Gia đình'] as const;
export const goalChoices = ['Hiểu chi tiêu', 'Tiết kiệm', 'Quản lý hóa đơn'] as const;
export const mainCurrencies = ['VND', 'USD'] as const;

export interface OnboardingAnswers {
  name: string;
  persona: (typeof personaChoices)[number];
  goal: (typeof goalChoices)[number];
  currency: (typeof mainCurrencies)[number];
  walletName: string;
  /** The balance as text that contains only digits. */
  balance: string;
  hasAcceptedPolicy: boolean;
}

export const lastOnboardingStep = 7;

/** Returns an error message if an answer of this step is missing or invalid, or null if all are valid. */
export function getStepError(
  step: number,
  { name, walletName, balance, hasAcceptedPolicy }: OnboardingAnswers,
): string | null {
  if (step === 1 && !name.trim()) return 'Hãy nhập tên hiển thị.';
  if (step === 5 && !walletName.trim()) return 'Hãy nhập tên ví.';
  if (step === 6 && parseBalance(balance) === null) return 'Số dư chưa hợp lệ.';
  if (step === lastOnboardingStep && !hasAcceptedPolicy) return 'Bạn cần xác nhận chính sách dữ liệu.';
  return null;
}

export function createOnboardingRequest(answers: OnboardingAnswers): OnboardingRequest {
  return {
    displayName: answers.name.trim(),
    persona: answers.persona,
    goal: answers.goal,
    currencyCode: answers.currency,
    walletName: answers.walletName.trim(),
    openingBalance: Number(answers.balance),
  };
}
