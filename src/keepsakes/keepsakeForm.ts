import { readBalance } from '@/src/ledger/money';
import { isDay } from '@/src/ledger/recordChecks';
import { type Keepsake, type KeepsakeInput, keepsakeCategories } from './keepsake';

/** An item as it is being typed. */
export interface KeepsakeForm {
  title: string;
  /** Digits, or nothing. */
  amount: string;
  note: string;
  category: string;
  /** "YYYY-MM-DD", or nothing. */
  warrantyUntil: string;
  returnUntil: string;
}

export const formOf = (item: Keepsake | null): KeepsakeForm => ({
  title: item?.title ?? '',
  amount: String(item?.amount ?? 0),
  note: item?.note ?? '',
  category: item?.category ?? keepsakeCategories[0]!,
  warrantyUntil: item?.warrantyUntil ?? '',
  returnUntil: item?.returnUntil ?? '',
});

type Checked = { issue: string } | { issue: null; item: KeepsakeInput };

/** The item to save, or what is wrong with the form. `item`: the one that is being changed, if any. */
export function checkKeepsakeForm(
  form: KeepsakeForm,
  item: Keepsake | null,
  owner: string,
  now = new Date(),
): Checked {
  const { category, warrantyUntil, returnUntil } = form;
  const title = form.title.trim();
  const amount = readBalance(form.amount || '0');
  if (!title || amount === null) return { issue: 'Nhập tên và giá trị hợp lệ.' };
  if (![warrantyUntil, returnUntil].every((day) => !day || isDay(day))) {
    return { issue: 'Ngày phải theo dạng YYYY-MM-DD.' };
  }
  const before = item ?? { userId: owner, date: now.toISOString(), photoUri: null, mediaPath: null };
  return {
    issue: null,
    item: {
      ...before,
      title,
      amount,
      note: form.note.trim(),
      category,
      warrantyUntil: warrantyUntil || null,
      returnUntil: returnUntil || null,
    },
  };
}
