import { ocrLinesFromText } from '@/testing/ocrLinesFromText';
import { canAttachReceipt } from './canAttachReceipt';
import { parseReceiptLines, parseReceiptText } from './parseReceipt';
import type { ReceiptDraft } from './receiptTypes';

const now = new Date('2024-07-01T12:00:00');

interface Receipt {
  merchant: string;
  date: string;
  amount: number;
  /** A question mark at the end means that the user must check the item. */
  items: string[];
  drawing: string;
}

const receipts: Record<string, Receipt> = {
  'supermarket with names above their numbers': {
    merchant: 'SIÊU THỊ MINH AN',
    date: '2024-05-12',
    amount: 121_500,
    items: [
      'Sữa tươi có đường hộp 180ml lốc 4: 2 x 28000 = 56000',
      'Mì Hảo Hảo tôm chua cay 75g: 5 x 4500 = 22500',
      'Nước mắm Nam Ngư 500ml: 1 x 43000 = 43000',
    ],
    drawing: `
           SIÊU THỊ MINH AN
   ĐC: 25 Lê Lợi, P. Bến Nghé, Quận 1
           ĐT: 0281234567
           HÓA ĐƠN BÁN HÀNG
  Ngày: 12/05/2024 18:42    Quầy: 03
  Tên hàng         SL   Đơn giá  T.Tiền
  Sữa tươi có đường hộp 180ml lốc 4
                   2     28.000  56.000
  Mì Hảo Hảo tôm chua cay 75g
                   5      4.500  22.500
  Nước mắm Nam Ngư 500ml
                   1     43.000  43.000
  Tổng cộng                     121.500
  Tiền khách đưa                200.000
  Tiền thừa                      78.500
      Cảm ơn quý khách, hẹn gặp lại`,
  },
  'supermarket with one row for each item': {
    merchant: 'BÁCH HÓA GIA ĐÌNH',
    date: '2024-05-12',
    amount: 146_500,
    items: [
      'Sữa tươi Vinamilk: 2 x 28000 = 56000',
      'Mì Hảo Hảo tôm chua: 5 x 4500 = 22500',
      'Nước mắm Nam Ngư: 1 x 43000 = 43000',
      'Đường cát trắng 1kg: 1 x 25000 = 25000',
    ],
    drawing: `
           BÁCH HÓA GIA ĐÌNH
           HÓA ĐƠN BÁN LẺ
  Ngày: 12/05/2024 18:42
  Tên hàng              SL  Đơn giá  Thành tiền
  Sữa tươi Vinamilk      2   28.000      56.000
  Mì Hảo Hảo tôm chua    5    4.500      22.500
  Nước mắm Nam Ngư       1   43.000      43.000
  Đường cát trắng 1kg    1   25.000      25.000
  Tổng cộng:                            146.500`,
  },
  café: {
    merchant: 'MỘC COFFEE',
    date: '2024-05-12',
    amount: 135_000,
    items: [
      'Cà phê sữa đá: 2 x 29000 = 58000',
      'Bạc xỉu: 1 x 32000 = 32000',
      'Trà đào cam sả: 1 x 45000 = 45000',
    ],
    drawing: `
        MỘC COFFEE
   48 Nguyễn Thị Minh Khai, Q.3
        HÓA ĐƠN THANH TOÁN
  Bàn 5         12/05/2024 09:15
  Cà phê sữa đá      2   29.000   58.000
  Bạc xỉu            1   32.000   32.000
  Trà đào cam sả     1   45.000   45.000
  Tổng tiền                      135.000
  Thanh toán                     135.000
     Wifi: mocmoc123`,
  },
  restaurant: {
    merchant: 'NHÀ HÀNG SEN VÀNG',
    date: '2024-02-03',
    amount: 325_500,
    items: [
      'Gỏi cuốn tôm thịt: 2 x 45000 = 90000',
      'Cá lóc nướng trui: 1 x 180000 = 180000',
      'Cơm trắng: 4 x 10000 = 40000',
    ],
    drawing: `
         NHÀ HÀNG SEN VÀNG
         PHIẾU TÍNH TIỀN
  Bàn: 12     Giờ vào: 18:30
  Ngày 03/02/2024
  Tên món             SL     Đ.Giá    T.Tiền
  Gỏi cuốn tôm thịt    2    45.000    90.000
  Cá lóc nướng trui    1   180.000   180.000
  Cơm trắng            4    10.000    40.000
  Cộng tiền hàng                     310.000
  Phí dịch vụ 5%                      15.500
  Tổng cộng                          325.500`,
  },
  pharmacy: {
    merchant: 'NHÀ THUỐC AN KHANG',
    date: '2024-03-21',
    amount: 115_000,
    items: ['Paracetamol 500mg: 2 x 15000 = 30000', 'Vitamin C 1000mg: 1 x 85000 = 85000'],
    drawing: `
       NHÀ THUỐC AN KHANG
   Hóa đơn bán lẻ
   Ngày 21/03/2024
   Paracetamol 500mg
   2 x 15.000                     30.000
   Vitamin C 1000mg
   1 x 85.000                     85.000
   Tổng thanh toán               115.000`,
  },
  petrol: {
    merchant: 'CỬA HÀNG XĂNG DẦU SỐ 12',
    date: '2024-04-02',
    amount: 100_045,
    items: [],
    drawing: `
     CỬA HÀNG XĂNG DẦU SỐ 12
     BIÊN LAI BÁN HÀNG
     Ngày: 02/04/2024 07:12
     Mặt hàng: Xăng RON 95-III
     Số lượng: 4,25 lít
     Đơn giá: 23.540
     Thành tiền: 100.045 đ
     Thanh toán: 100.045 đ`,
  },
  electricity: {
    merchant: 'CÔNG TY ĐIỆN LỰC GÒ VẤP',
    date: '2024-04-05',
    amount: 607_284,
    items: ['Tiền điện chưa thuế: 1 x 562300 = 562300?'],
    drawing: `
     CÔNG TY ĐIỆN LỰC GÒ VẤP
     HÓA ĐƠN TIỀN ĐIỆN
     Kỳ: 1   Ngày 05/04/2024
     Khách hàng: Trần Văn Bình
     Mã KH: PE12000123456
     Điện năng tiêu thụ: 245 kWh
     Tiền điện chưa thuế          562.300
     Thuế GTGT 8%                  44.984
     Tổng cộng tiền thanh toán    607.284`,
  },
  'VAT invoice with a summary': {
    merchant: 'CÔNG TY TNHH BÁCH KHOA',
    date: '2024-04-15',
    amount: 1_080_000,
    items: ['Giấy in A4 Double A: 10 x 75000 = 750000', 'Bút bi Thiên Long: 5 x 50000 = 250000'],
    drawing: `
   CÔNG TY TNHH BÁCH KHOA
   HÓA ĐƠN GIÁ TRỊ GIA TĂNG
   Ngày 15 tháng 04 năm 2024
   STT  Tên hàng hóa, dịch vụ   ĐVT   Số lượng   Đơn giá   Thành tiền
   1    Giấy in A4 Double A     Ram      10       75.000      750.000
   2    Bút bi Thiên Long       Hộp       5       50.000      250.000
                       Thuế suất 8%     Tổng cộng
   Tiền hàng:           1.000.000       1.000.000
   Tiền thuế:              80.000          80.000
   Tiền thanh toán:     1.080.000       1.080.000`,
  },
  'receipt without accents': {
    merchant: 'COM TAM BA GHIEN',
    date: '2024-06-08',
    amount: 105_000,
    items: [
      'Com tam suon bi cha: 1 x 75000 = 75000?',
      'Canh kho qua: 1 x 25000 = 25000?',
      'Tra da: 1 x 5000 = 5000?',
    ],
    drawing: `
      COM TAM BA GHIEN
      84 Dang Van Ngu, P.10, Phu Nhuan
      PHIEU THANH TOAN
  Ngay: 08/06/2024 12:05
  Com tam suon bi cha           75.000
  Canh kho qua                  25.000
  Tra da                         5.000
  TONG CONG                    105.000`,
  },
  parking: {
    merchant: 'BÃI XE VINCOM CENTER',
    date: '2024-06-11',
    amount: 60_000,
    items: [],
    drawing: `
    BÃI XE VINCOM CENTER
    VÉ GỬI XE Ô TÔ
    Ngày 11/06/2024
    Giờ vào 10:15   Giờ ra 13:40
    Tổng tiền: 60.000 VND`,
  },
  'supermarket with a tax rate below each name': {
    merchant: 'SIÊU THỊ HẢI LONG',
    date: '2024-06-18',
    amount: 198_700,
    items: ['Cá nục hộp: 2 x 35000 = 70000', 'Gạo nếp túi 2kg: 1 x 128700 = 128700'],
    drawing: `
        SIÊU THỊ HẢI LONG
   Ngày bán: 18/06/2024 14:31
Mặt hàng          Đơn giá  SL    T.Tiền
Cá nục hộp
  VAT8%            35.000   2    70.000
Gạo nếp túi 2kg
  VAT5%           128.700   1   128.700
TỔNG TIỀN HÀNG                  198.700
TỔNG TIỀN PHẢI T.TOÁN           198.700
TIỀN KHÁCH TRẢ                  200.000
TIỀN TRẢ LẠI                      1.300`,
  },
  'pharmacy with units of measure': {
    merchant: 'NHÀ THUỐC AN TÂM',
    date: '2024-06-19',
    amount: 19_400,
    items: ['Vitamin C: 2 x 1200 = 2400', 'Dầu gió: 1 x 17000 = 17000'],
    drawing: `
        NHÀ THUỐC AN TÂM
19/06/2024 20:15
Vitamin C
2 Viên x 1.200                    2.400
Dầu gió
1 Chai x 17.000                  17.000
Khách phải trả                   19.400`,
  },
  'weighed fruit with rounded prices and a gift': {
    merchant: 'TRÁI CÂY 1975',
    date: '2024-06-14',
    amount: 443_000,
    items: ['Táo Envy: 1 x 120000 = 120000', 'Cherry đỏ: 1 x 323000 = 323000', 'Túi vải: 1 x 0 = 0'],
    drawing: `
    TRÁI CÂY 1975
    Chợ Hàn, Đà Nẵng - 0905 606 606
    14 Jun 2024, 18:05
    Táo Envy          0.546   219.000   120.000
    Cherry đỏ         0.548   590.000   323.000
    Túi vải
    1 x 0                                     0
    Tổng cộng                           443.000`,
  },
  'book fair with numbered items': {
    merchant: 'NHÀ SÁCH HẢI ÂU',
    date: '2024-06-15',
    amount: 169_000,
    items: ['Bé học vẽ: 3 x 45000 = 135000', 'Thước kẻ: 2 x 17000 = 34000'],
    drawing: `
    NHÀ SÁCH HẢI ÂU
    PHIẾU BÁN LẺ
    Ngày 15/06/2024
    1. Bé học vẽ
    3 cuốn x 45.000                     135.000
    2. Thước kẻ
    2 cái x 17.000                       34.000
    Tổng tiền                           169.000`,
  },
  'items that look like addresses': {
    merchant: 'SIÊU THỊ HẢI LONG',
    date: '2024-06-16',
    amount: 326_000,
    items: ['Quần jean nam: 1 x 256000 = 256000', 'Đường phèn: 2 x 35000 = 70000'],
    drawing: `
    SIÊU THỊ HẢI LONG
    Ngày bán: 16/06/2024 14:31
  Mặt hàng          Đơn giá  SL    T.Tiền
  Quần jean nam
                    256.000   1   256.000
  Đường phèn
                     35.000   2    70.000
  Tổng cộng                       326.000`,
  },
  'delivery app': {
    merchant: 'Bún Bò Huế Cô Giang',
    date: '2024-06-12',
    amount: 93_000,
    items: ['Bún bò đặc biệt: 1 x 65000 = 65000?', 'Trà tắc: 2 x 15000 = 30000?'],
    drawing: `
    Bún Bò Huế Cô Giang
    Mã đơn hàng: GF-123
    12/06/2024 11:20
    1 x Bún bò đặc biệt           65.000
    2 x Trà tắc                   30.000
    Tạm tính                      95.000
    Phí giao hàng                 18.000
    Giảm giá                     -20.000
    Tổng cộng                     93.000`,
  },
};

const summarize = ({ merchant, date, amount, lineItems }: ReceiptDraft) => ({
  merchant,
  date: date?.slice(0, 10),
  amount,
  items: lineItems.map(
    ({ name, quantity, unitPrice, total, confidence }) =>
      `${name}: ${quantity} x ${unitPrice} = ${total}${confidence < 0.7 ? '?' : ''}`,
  ),
});

describe.each(Object.entries(receipts))('reads the example receipt "%s"', (_, { drawing, ...expected }) => {
  const draft = parseReceiptLines(ocrLinesFromText(drawing), now);

  test('reads the merchant, date, total and items of the receipt', () => {
    expect(summarize(draft)).toEqual(expected);
    expect(draft.needsReview).toBe(expected.items.some((item) => item.endsWith('?')));
    expect(canAttachReceipt(draft, now)).toBe(true);
  });

  test.each([-8, 1, 4])('reads a photo that is tilted by %i degrees', (tilt) => {
    expect(summarize(parseReceiptLines(ocrLinesFromText(drawing, { tilt }), now))).toEqual(expected);
  });

  test('reads a receipt from its stored text', () => {
    expect(summarize(parseReceiptText(draft.rawText, now))).toEqual(expected);
  });
});
