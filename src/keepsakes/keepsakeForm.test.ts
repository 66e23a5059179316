import { aKeepsake } from '@/testing/records';
import { checkKeepsakeForm, createKeepsakeForm, type KeepsakeForm } from './keepsakeForm';

const now = new Date('2026-03-02T05:00:00.000Z');
const formWith = (fields: Partial<KeepsakeForm> = {}) => ({
  ...createKeepsakeForm(null),
  title: ' Nhẫn ',
  ...fields,
});

test("uses today's date for a new keepsake", () => {
  expect(checkKeepsakeForm(formWith({ amount: '', note: ' của bà ' }), null, 'lan', now)).toEqual({
    errorMessage: null,
    item: {
      userId: 'lan',
      title: 'Nhẫn',
      amount: 0,
      date: now.toISOString(),
      note: 'của bà',
      photoUri: null,
      category: 'Khác',
      warrantyUntil: null,
      returnUntil: null,
      mediaPath: null,
    },
  });
});

test('keeps fields that are not shown in the keepsake form', () => {
  const item = aKeepsake({
    date: '2020-01-01T00:00:00.000Z',
    warrantyUntil: '2026-05-01',
    photoUri: 'file:///a.enc',
    mediaPath: 'lan/keepsakes/a.jpg',
    version: 3,
    photoUploadRequired: false,
  });
  const form = { ...createKeepsakeForm(item), warrantyUntil: '' };
  expect(checkKeepsakeForm(form, item, 'lan', now)).toEqual({
    errorMessage: null,
    item: { ...item, warrantyUntil: null },
  });
});

test.each<[Partial<KeepsakeForm>, string]>([
  [{ title: '  ' }, 'Nhập tên và giá trị hợp lệ.'],
  [{ amount: '9000000000001' }, 'Nhập tên và giá trị hợp lệ.'],
  [{ amount: '1e3' }, 'Nhập tên và giá trị hợp lệ.'],
  [{ warrantyUntil: '2026-02-30' }, 'Ngày phải theo dạng YYYY-MM-DD.'],
  [{ returnUntil: 'mai' }, 'Ngày phải theo dạng YYYY-MM-DD.'],
])('rejects a keepsake with invalid data: %j', (fields, errorMessage) => {
  expect(checkKeepsakeForm(formWith(fields), null, 'lan', now)).toEqual({ errorMessage });
});
