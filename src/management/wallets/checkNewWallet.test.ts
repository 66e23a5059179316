import { MAX_MONEY } from '@/src/ledger/money';
import { checkNewWallet } from './checkNewWallet';

const form = { name: ' Ví đi chợ ', kind: 'cash', currencyCode: 'VND', openingBalance: '0250000' } as const;

test('removes extra spaces from the name of a new wallet', () => {
  expect(checkNewWallet(form)).toEqual({
    request: { name: 'Ví đi chợ', kind: 'cash', currencyCode: 'VND', openingBalance: 250_000 },
  });
  expect(checkNewWallet({ ...form, openingBalance: String(MAX_MONEY) }).request).not.toBeNull();
});

test.each([
  [{ name: '  ', openingBalance: '', currencyCode: 'V1' }, 'Hãy nhập tên tài khoản.'],
  [{ openingBalance: '', currencyCode: 'V1' }, 'Số dư chưa hợp lệ.'],
  [{ openingBalance: '-5' }, 'Số dư chưa hợp lệ.'],
  // This amount is too large.
  [{ openingBalance: String(MAX_MONEY + 1) }, 'Số dư chưa hợp lệ.'],
  [{ currencyCode: 'VN' }, 'Mã tiền tệ phải gồm 3 chữ cái.'],
  [{ currencyCode: 'V1D' }, 'Mã tiền tệ phải gồm 3 chữ cái.'],
])('rejects an invalid new wallet: %j', (fields, errorMessage) => {
  expect(checkNewWallet({ ...form, ...fields })).toEqual({ request: null, errorMessage });
});
