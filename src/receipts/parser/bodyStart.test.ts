import { ocrLinesFromText } from '@/testing/ocrLinesFromText';
import { receiptBodyStart } from './bodyStart';

test('finds where the list of items starts', () => {
  const header = ocrLinesFromText('HÓA ĐƠN BÁN LẺ\n             SL     Đơn giá\nBánh mì       2      15.000');
  expect(receiptBodyStart(header)).toEqual({ index: 2, top: header[2]!.bottom, hasTable: true });

  const title = [{ text: 'PHỞ HÙNG' }, { text: 'HÓA ĐƠN BÁN LẺ' }, { text: 'Phở bò 50.000' }];
  expect(receiptBodyStart(title)).toEqual({ index: 1, top: null, hasTable: false });
  // The first line belongs to the end of another receipt.
  expect(receiptBodyStart([{ text: 'Trà 20.000' }, ...title]).index).toBe(2);

  const footer = { text: 'Hóa đơn chỉ xuất trong ngày' };
  expect(receiptBodyStart([...title.slice(2), footer])).toEqual({ index: -1, top: null, hasTable: false });
});
