import { parseBalance } from '@/src/ledger/money';
import { isDay } from '@/src/ledger/recordChecks';
import { type Keepsake, type KeepsakeInput, keepsakeCategories } from './keepsake';

/** The texts that the user enters for a keepsake. */
export interface KeepsakeForm {
  title: string;
  /** Only digits, or empty. */
  amount: string;
  note: string;
  category: string;
  /** "YYYY-MM-DD", or empty. */
  warrantyUntil: string;
  returnUntil: string;
}

export const createKeepsakeForm = (item: Keepsake | null): KeepsakeForm => ({
  title: item?.title ?? '',
  amount: String(item?.amount ?? 0),
  note: item?.note ?? '',
  category: item?.category ?? keepsakeCategories[0]!,
  warrantyUntil: item?.warrantyUntil ?? '',
  returnUntil: item?.returnUntil ?? '',
});

type FormResult = { errorMessage: string } | { errorMessage: null; item: KeepsakeInput };

/** Returns the keepsake to save, or an error message. `item` is null for a new keepsake. */
export function checkKeepsakeForm(
  form: KeepsakeForm,
  item: Keepsake | null,
  owner: string,
  now = new Date(),
): FormResult {
  const { category, warrantyUntil, returnUntil } = form;
  const title = form.title.trim();
  const amount = parseBalance(form.amount || '0');
  if (!title || amount === null) return { errorMessage: 'Nhập tên và giá trị hợp lệ.' };
  if (![warrantyUntil, returnUntil].every((day) => !day || isDay(day))) {
    return { errorMessage: 'Ngày phải theo dạng YYYY-MM-DD.' };
  }
  const unchangedFields = item ?? { userId: owner, date: now.toISOString(), photoUri: null, mediaPath: null };
  return {
    errorMessage: null,
    item: {
      ...unchangedFields,
      title,
      amount,
      note: form.note.trim(),
      category,
      warrantyUntil: warrantyUntil || null,
      returnUntil: returnUntil || null,
    },
  };
}
