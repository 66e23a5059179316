import type { LegacyEntry } from '@/src/ledger/financeExport';
import { escapeCsv, financeCsv } from './financeCsv';

const header = '\uFEFF"id","date","type","title","amount_vnd","wallet_id","category","note","refund_of"';

test('exports formulas as plain text in the CSV file', () => {
  expect(financeCsv({ entries: [] })).toBe(header);
  const entry: LegacyEntry = {
    id: 'e1',
    title: 'Phở "bò"',
    amount: 45_000,
    type: 'expense',
    walletId: 'w1',
    category: 'Ăn uống',
    date: '2026-03-05T05:00:00.000Z',
    note: 'một\nhai',
    reconciled: false,
    reconciledWalletIds: [],
    parts: [],
  };
  const [, first, second, ...more] = financeCsv({ entries: [entry, { ...entry, refundOf: 'e0' }] }).split(
    '\r\n',
  );
  const start = '"e1","2026-03-05T05:00:00.000Z"';
  expect(first).toBe(`${start},"expense","Phở ""bò""","45000","w1","Ăn uống","một\nhai",""`);
  expect(second).toBe(`${start},"refund","Phở ""bò""","45000","w1","Ăn uống","một\nhai","e0"`);
  expect(more).toEqual([]);

  const harmless = {
    '=SUM(A1:A3)': "'=SUM(A1:A3)",
    ' -x': "' -x",
    '+bonus': "'+bonus",
    '\t1': "'\t1",
    'a=b': 'a=b',
  };
  for (const [text, cell] of Object.entries(harmless)) expect(escapeCsv(text)).toBe(`"${cell}"`);
  expect(escapeCsv(-5)).toBe(`"'-5"`);
  expect(escapeCsv(null)).toBe('""');
});
