import { readBalance } from '@/src/ledger/money';
import type { OnboardingRequest } from '@/src/ledger/writeRequests';

/** What a person can answer. The server keeps the Vietnamese words, whatever language shows them. */
export const personas = ['Đi làm', 'Sinh viên', 'Tự do', 'Gia đình'] as const;
export const goals = ['Hiểu chi tiêu', 'Tiết kiệm', 'Quản lý hóa đơn'] as const;
export const mainCurrencies = ['VND', 'USD'] as const;

export interface Answers {
  name: string;
  persona: (typeof personas)[number];
  goal: (typeof goals)[number];
  currency: (typeof mainCurrencies)[number];
  walletName: string;
  /** In bare digits. */
  balance: string;
  consent: boolean;
}

export const lastStep = 7;

/** Why a step can't be left yet. */
export function stepIssue(step: number, { name, walletName, balance, consent }: Answers): string | null {
  if (step === 1 && !name.trim()) return 'Hãy nhập tên hiển thị.';
  if (step === 5 && !walletName.trim()) return 'Hãy nhập tên ví.';
  if (step === 6 && readBalance(balance) === null) return 'Số dư chưa hợp lệ.';
  if (step === lastStep && !consent) return 'Bạn cần xác nhận chính sách dữ liệu.';
  return null;
}

export function onboardingRequest(answers: Answers): OnboardingRequest {
  return {
    displayName: answers.name.trim(),
    persona: answers.persona,
    goal: answers.goal,
    currencyCode: answers.currency,
    walletName: answers.walletName.trim(),
    openingBalance: Number(answers.balance),
  };
}
