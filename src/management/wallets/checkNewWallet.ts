import { readBalance } from '@/src/ledger/money';
import { isCurrency } from '@/src/ledger/recordChecks';
import type { AccountKind } from '@/src/ledger/records';
import type { AccountCreateRequest } from '@/src/ledger/writeRequests';

export interface NewWalletForm {
  name: string;
  kind: AccountKind;
  currencyCode: string;
  /** In bare digits. */
  openingBalance: string;
}

/** The wallet to make, or the first thing that is wrong with it. */
export function checkNewWallet(
  form: NewWalletForm,
): { request: AccountCreateRequest } | { request: null; issue: string } {
  const { kind, currencyCode } = form;
  const name = form.name.trim();
  const openingBalance = readBalance(form.openingBalance);
  if (!name) return { request: null, issue: 'Hãy nhập tên tài khoản.' };
  if (openingBalance === null) return { request: null, issue: 'Số dư chưa hợp lệ.' };
  if (!isCurrency(currencyCode)) return { request: null, issue: 'Mã tiền tệ phải gồm 3 chữ cái.' };
  return { request: { name, kind, currencyCode, openingBalance } };
}
