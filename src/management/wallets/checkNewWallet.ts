import { parseBalance } from '@/src/ledger/money';
import { isCurrency } from '@/src/ledger/recordChecks';
import type { AccountKind } from '@/src/ledger/records';
import type { AccountCreateRequest } from '@/src/ledger/writeRequests';

export interface NewWalletForm {
  name: string;
  kind: AccountKind;
  currencyCode: string;
  /** Only digits. */
  openingBalance: string;
}

/** Checks the form. Returns the wallet to create, or the first error. */
export function checkNewWallet(
  form: NewWalletForm,
): { request: AccountCreateRequest } | { request: null; errorMessage: string } {
  const { kind, currencyCode } = form;
  const name = form.name.trim();
  const openingBalance = parseBalance(form.openingBalance);
  if (!name) return { request: null, errorMessage: 'Hãy nhập tên tài khoản.' };
  if (openingBalance === null) return { request: null, errorMessage: 'Số dư chưa hợp lệ.' };
  if (!isCurrency(currencyCode)) return { request: null, errorMessage: 'Mã tiền tệ phải gồm 3 chữ cái.' };
  return { request: { name, kind, currencyCode, openingBalance } };
}
