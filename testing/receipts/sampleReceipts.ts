/** The values that the app should read from a receipt. */
export interface ExpectedReading {
  /**
   * Written as it is printed, with the same capitals and accents: 'Tiệm Len Chiều Đông' keeps its
   * mixed case, and 'TAP HOA HONG PHAT' has no accents. The spaces that centre a line don't belong
   * to it. The merchant isn't necessarily the first line on the paper: on the card slip, the bank
   * 'NGAN HANG MIEN DONG' comes first, and the expected merchant is 'NHA HANG GIO BIEN' below it.
   * Digits can be part of the name, as in 'PHỞ 1986', where the number isn't the year of the
   * receipt, or in 'CỬA HÀNG XĂNG DẦU SỐ 12'.
   */
  merchant: string;
  /** The date of the receipt as YYYY-MM-DD. */
  date: string;
  /**
   * The amount finally owed, in whole đồng. The printed forms 287.300, ₫214,000 and 1,340,000 VND
   * become 287_300, 214_000 and 1_340_000. Fees, tax and discounts are included, so the total can
   * differ from the sum of the items: the restaurant adds 859.000 + 42.950 + 93.135 = 995.085, and
   * the 'member' receipt subtracts 465.000 - 28.000 = 437.000. Cash handed over and change don't
   * count, such as 300.000 and 12.700 at the supermarket. In 'summary-block', the column headed
   * 'Tổng cộng' starts with 400.000 before tax, but the expected total is its last row, 432.000.
   */
  total: number;
  /**
   * In printed order, with the amount of the whole line instead of the unit price. Numbering and
   * quantities are removed from the name, so 'Len lông cừu x4' becomes 'Len lông cừu' with
   * quantity 4, but sizes such as '500g' stay. Without a printed quantity, as for 'Almond
   * Croissant', 1 is expected. Quantities can be fractions: '9,756 lít' is 9.756. There, 9.756 ×
   * 20.500 gives 199.998, so the expected 200_000 is the printed amount and not a product. Fees,
   * taxes and discounts aren't items. The list is empty for the electricity bill, the parking and
   * coach tickets and the card slip.
   */
  items: { name: string; quantity: number; total: number }[];
}

/**
 * Pairs the HTML of a receipt with the reading expected from it. Both are written by hand and
 * nothing here compares them, so a changed name, date or price must be changed in both. The
 * printed 3 × 18.500 = 55.500, for instance, has to match the expected 55_500 and the total of the
 * receipt. renderHtml puts the HTML into the paper element unescaped, and paperStyle in
 * renderPhoto.ts supplies the classes sum, big, wide, till and ruled. Without the rule for sum,
 * for example, the amounts would no longer move to the right edge.
 */
export interface SampleReceipt {
  /**
   * Differs for each sample in the list. It doesn't appear on the photo, because renderHtml takes
   * only the HTML from a sample. Several samples exercise a particular difficulty: 'year' has a
   * merchant whose name ends in a number like a year, 'summary-block' gives its totals in a second
   * table with a column for the tax rate, 'no-accents' prints Vietnamese without diacritics,
   * 'card' has English labels and no items, and 'chain' puts the tax rate of an item on the line
   * with its price.
   */
  name: string;
  /**
   * Dates need the most care here. Numeric dates have the day first, so 02/06/2025 is expected as
   * 2025-06-02. Other forms are '08-02-2025', '30 Aug 2025' and 'Ngày 21 tháng 05 năm 2025'. If a
   * receipt shows several dates, the expected one isn't simply the first. The electricity bill
   * counts from its issue on 05/07/2025, not from the billing period above it. The coach ticket
   * counts from its purchase on 03/07/2025, although the journey on 06/07/2025 is printed higher
   * up. The homestay uses the check-out on 09/03/2025, not the check-in two days earlier.
   */
  expected: ExpectedReading;
  /** The receipt as HTML. */
  html: string;
}

/**
 * Sets text in a pre element, so spaces and line breaks appear as typed and the columns depend on
 * a fixed-width font. The pattern has no m or g flag, so it removes just the line break after the
 * opening backtick, which lets the samples start on a line of their own. Blank lines further down
 * stay. The text is inserted as HTML, which makes the bold tags work. In the source, they push a
 * line out of its column, but they take no room on the paper: 'TỔNG CỘNG', 24 spaces and '287.300'
 * make 40 characters, like the dashed rule.
 */
const renderPrintedText = (text: string, style = '') =>
  `<pre style="${style}">${text.replace(/^\n/, '')}</pre>`;

/** Invented receipts that look like those of Vietnamese shops. */
export const sampleReceipts: SampleReceipt[] = [
  {
    name: 'supermarket',
    expected: {
      merchant: 'SIÊU THỊ MINH TÂM',
      date: '2025-03-14',
      total: 287_300,
      items: [
        { name: 'Sữa tươi Đồng Xanh 1L', quantity: 2, total: 71_000 },
        { name: 'Mì trứng sợi nhỏ 500g', quantity: 3, total: 55_500 },
        { name: 'Nước mắm cốt cá cơm', quantity: 1, total: 68_000 },
        { name: 'Cà chua bi hộp', quantity: 1, total: 24_800 },
        { name: 'Giấy ăn rút ba lớp', quantity: 4, total: 68_000 },
      ],
    },
    html: renderPrintedText(`
<b>            SIÊU THỊ MINH TÂM</b>
       215 Lê Văn Sỹ, P.13, Quận 3
           ĐT: 028 3931 0000

<b>             HÓA ĐƠN BÁN LẺ</b>
Số HĐ: 0314-00872       Quầy: 04
Ngày: 14/03/2025 18:42  Thu ngân: Hạnh
----------------------------------------
Mặt hàng         SL   Đơn giá Thành tiền
----------------------------------------
Sữa tươi Đồng Xanh 1L
                  2    35.500     71.000
Mì trứng sợi nhỏ 500g
                  3    18.500     55.500
Nước mắm cốt cá cơm
                  1    68.000     68.000
Cà chua bi hộp
                  1    24.800     24.800
Giấy ăn rút ba lớp
                  4    17.000     68.000
----------------------------------------
<b>TỔNG CỘNG                        287.300</b>
Tiền khách đưa                   300.000
Tiền thừa                         12.700
----------------------------------------
     Cảm ơn quý khách. Hẹn gặp lại!`),
  },
  {
    name: 'cafe',
    expected: {
      merchant: 'CÀ PHÊ HIÊN NHÀ',
      date: '2025-06-02',
      total: 139_000,
      items: [
        { name: 'Cà phê sữa đá', quantity: 2, total: 58_000 },
        { name: 'Trà đào cam sả', quantity: 1, total: 45_000 },
        { name: 'Bánh mì que', quantity: 3, total: 36_000 },
      ],
    },
    html: `<center><h2>CÀ PHÊ HIÊN NHÀ</h2>18 ngõ 45 Hàng Bún, Ba Đình<br>Wifi: hiennha / 12345678
      <h3>PHIẾU THANH TOÁN</h3></center>
      <p>Bàn: 7<br>Ngày: 02/06/2025<br>Giờ vào: 09:12 &nbsp; Giờ ra: 10:05</p>
      <table>
        <tr><th>Tên món</th><th>SL</th><th>Đơn giá</th><th>Thành tiền</th></tr>
        <tr><td>Cà phê sữa đá</td><td>2</td><td>29.000</td><td>58.000</td></tr>
        <tr><td>Trà đào cam sả</td><td>1</td><td>45.000</td><td>45.000</td></tr>
        <tr><td>Bánh mì que</td><td>3</td><td>12.000</td><td>36.000</td></tr>
      </table>
      <div class="sum big"><span>Tổng cộng:</span><span>139.000đ</span></div>
      <center><p>Cảm ơn và hẹn gặp lại</p></center>`,
  },
  {
    name: 'restaurant',
    expected: {
      merchant: 'NHÀ HÀNG SÔNG QUÊ',
      date: '2025-01-25',
      total: 995_085,
      items: [
        { name: 'Lẩu cá kèo', quantity: 1, total: 320_000 },
        { name: 'Gỏi ngó sen tôm thịt', quantity: 1, total: 145_000 },
        { name: 'Cơm chiên hải sản', quantity: 2, total: 250_000 },
        { name: 'Bia Sài Thành lon', quantity: 6, total: 132_000 },
        { name: 'Khăn lạnh', quantity: 4, total: 12_000 },
      ],
    },
    html: `<div class="till"><center><h2>NHÀ HÀNG SÔNG QUÊ</h2>102 Trần Não, TP. Thủ Đức<br>Hotline: 0900 000 123
      <h3>HÓA ĐƠN THANH TOÁN</h3></center>
      <p>Số: 004512 &nbsp;&nbsp; Bàn: B12 &nbsp;&nbsp; Khách: 4<br>Ngày: 25/01/2025 &nbsp; 19:48<br>Thu ngân: Ngọc Trâm</p>
      <table class="ruled">
        <tr><th>Tên món</th><th>SL</th><th>Đơn giá</th><th>Thành tiền</th></tr>
        <tr><td>Lẩu cá kèo</td><td>1</td><td>320.000</td><td>320.000</td></tr>
        <tr><td>Gỏi ngó sen tôm thịt</td><td>1</td><td>145.000</td><td>145.000</td></tr>
        <tr><td>Cơm chiên hải sản</td><td>2</td><td>125.000</td><td>250.000</td></tr>
        <tr><td>Bia Sài Thành lon</td><td>6</td><td>22.000</td><td>132.000</td></tr>
        <tr><td>Khăn lạnh</td><td>4</td><td>3.000</td><td>12.000</td></tr>
      </table>
      <div class="sum"><span>Tạm tính</span><span>859.000</span></div>
      <div class="sum"><span>Phí dịch vụ 5%</span><span>42.950</span></div>
      <div class="sum"><span>Thuế GTGT 8%</span><span>93.135</span></div>
      <div class="sum big"><span>TỔNG THANH TOÁN</span><span>995.085</span></div></div>`,
  },
  {
    name: 'pharmacy',
    expected: {
      merchant: 'NHÀ THUỐC THIỆN TÂM',
      date: '2025-08-19',
      total: 186_000,
      items: [
        { name: 'Paracetamol 500mg', quantity: 2, total: 30_000 },
        { name: 'Vitamin C sủi', quantity: 1, total: 52_000 },
        { name: 'Nước muối sinh lý', quantity: 4, total: 24_000 },
        { name: 'Khẩu trang y tế', quantity: 2, total: 80_000 },
      ],
    },
    html: renderPrintedText(`
<b>        NHÀ THUỐC THIỆN TÂM</b>
 36 Nguyễn Trãi, Thanh Xuân, Hà Nội
        ĐT: 024 3858 0000

<b>          HÓA ĐƠN BÁN LẺ</b>
Ngày bán: 19/08/2025 08:15
Dược sĩ: Lê Thu Hà

Tên thuốc     ĐVT   SL  Giá    T.Tiền
=====================================
Paracetamol 500mg
              Vỉ    2  15.000  30.000
Vitamin C sủi
              Tuýp  1  52.000  52.000
Nước muối sinh lý
              Chai  4   6.000  24.000
Khẩu trang y tế
              Hộp   2  40.000  80.000
=====================================
<b>Tổng tiền:                    186.000</b>
Giảm giá:                           0
<b>Khách phải trả:               186.000</b>

  Thuốc đã mua không đổi, không trả`),
  },
  {
    name: 'petrol',
    expected: {
      merchant: 'CỬA HÀNG XĂNG DẦU SỐ 12',
      date: '2025-04-07',
      total: 200_000,
      items: [{ name: 'Xăng RON 95-III', quantity: 9.756, total: 200_000 }],
    },
    html: renderPrintedText(`
<b>   CỬA HÀNG XĂNG DẦU SỐ 12</b>
  Quốc lộ 13, TP. Thủ Dầu Một
   MST: 3700000012-004

<b>      PHIẾU BÁN HÀNG</b>
Ngày:        07/04/2025 06:51
Trụ bơm:                   03
Mặt hàng:     Xăng RON 95-III
Số lượng:          9,756 lít
Đơn giá:          20.500 đ/l
<b>Thành tiền:         200.000 đ</b>
--------------------------------
<b>TỔNG CỘNG:          200.000 đ</b>

   Xin cảm ơn quý khách`),
  },
  {
    name: 'electricity',
    expected: {
      merchant: 'CÔNG TY ĐIỆN LỰC HOÀNG LONG',
      date: '2025-07-05',
      total: 612_360,
      items: [],
    },
    html: `<div class="wide"><center><b>CÔNG TY ĐIỆN LỰC HOÀNG LONG</b><br>Số 5 Hồng Hà, Hải Phòng
      <h3>HÓA ĐƠN TIỀN ĐIỆN</h3>Kỳ 1 từ 01/06/2025 đến 30/06/2025</center>
      <p>Ngày lập: 05/07/2025<br>Khách hàng: Phạm Văn Bình<br>Địa chỉ: 12/4 Lạch Tray, Ngô Quyền<br>
      Mã khách hàng: PH03000123456</p>
      <table class="ruled">
        <tr><th>Chỉ số mới</th><th>Chỉ số cũ</th><th>Điện tiêu thụ</th></tr>
        <tr><td>8.412</td><td>8.162</td><td>250 kWh</td></tr>
      </table>
      <div class="sum"><span>Cộng tiền điện</span><span>567.000</span></div>
      <div class="sum"><span>Thuế GTGT 8%</span><span>45.360</span></div>
      <div class="sum big"><span>Tổng cộng tiền thanh toán</span><span>612.360</span></div>
      <p>Bằng chữ: Sáu trăm mười hai nghìn ba trăm sáu mươi đồng</p></div>`,
  },
  {
    name: 'invoice',
    expected: {
      merchant: 'CÔNG TY TNHH ĐIỆN MÁY PHÚ GIA',
      date: '2025-05-21',
      total: 3_294_000,
      items: [
        { name: 'Nồi cơm điện 1,8 lít', quantity: 1, total: 1_250_000 },
        { name: 'Quạt đứng lửng', quantity: 2, total: 1_300_000 },
        { name: 'Ổ cắm điện 3 mét', quantity: 5, total: 500_000 },
      ],
    },
    html: `<div class="wide"><b>CÔNG TY TNHH ĐIỆN MÁY PHÚ GIA</b><br>Mã số thuế: 0300000456<br>
      Địa chỉ: 77 Cách Mạng Tháng Tám, Quận 10, TP. Hồ Chí Minh
      <center><h3>HÓA ĐƠN GIÁ TRỊ GIA TĂNG</h3>Ngày 21 tháng 05 năm 2025<br>Ký hiệu: 1C25TPG &nbsp; Số: 00001873</center>
      <p>Họ tên người mua hàng: Trần Quốc Dũng<br>Hình thức thanh toán: TM/CK</p>
      <table class="ruled">
        <tr><th>STT</th><th>Tên hàng hóa, dịch vụ</th><th>ĐVT</th><th>Số lượng</th><th>Đơn giá</th><th>Thành tiền</th></tr>
        <tr><td>1</td><td>Nồi cơm điện 1,8 lít</td><td>Cái</td><td>1</td><td>1.250.000</td><td>1.250.000</td></tr>
        <tr><td>2</td><td>Quạt đứng lửng</td><td>Cái</td><td>2</td><td>650.000</td><td>1.300.000</td></tr>
        <tr><td>3</td><td>Ổ cắm điện 3 mét</td><td>Cái</td><td>5</td><td>100.000</td><td>500.000</td></tr>
      </table>
      <div class="sum"><span>Cộng tiền hàng:</span><span>3.050.000</span></div>
      <div class="sum"><span>Thuế suất GTGT: 8% &nbsp;&nbsp; Tiền thuế GTGT:</span><span>244.000</span></div>
      <div class="sum big"><span>Tổng cộng tiền thanh toán:</span><span>3.294.000</span></div>
      <p>Số tiền viết bằng chữ: Ba triệu hai trăm chín mươi tư nghìn đồng</p></div>`,
  },
  {
    name: 'summary-block',
    expected: {
      merchant: 'CỬA HÀNG THỰC PHẨM AN LÀNH',
      date: '2025-09-11',
      total: 432_000,
      items: [
        { name: 'Gạo thơm lài', quantity: 2, total: 300_000 },
        { name: 'Dầu hướng dương', quantity: 1, total: 100_000 },
      ],
    },
    html: `<div class="wide"><center><b>CỬA HÀNG THỰC PHẨM AN LÀNH</b>
      <h3>HÓA ĐƠN GIÁ TRỊ GIA TĂNG</h3>Ngày: 11/09/2025</center>
      <table class="ruled">
        <tr><th>Tên hàng hóa</th><th>Số lượng</th><th>Đơn giá</th><th>Thành tiền</th></tr>
        <tr><td>Gạo thơm lài</td><td>2</td><td>150.000</td><td>300.000</td></tr>
        <tr><td>Dầu hướng dương</td><td>1</td><td>100.000</td><td>100.000</td></tr>
      </table><br>
      <table>
        <tr><td></td><td>Thuế suất 8%</td><td>Tổng cộng</td></tr>
        <tr><td>Tiền hàng:</td><td>400.000</td><td>400.000</td></tr>
        <tr><td>Tiền thuế:</td><td>32.000</td><td>32.000</td></tr>
        <tr><td>Tiền thanh toán:</td><td>432.000</td><td>432.000</td></tr>
      </table></div>`,
  },
  {
    name: 'no-accents',
    expected: {
      merchant: 'TAP HOA HONG PHAT',
      date: '2025-02-08',
      total: 94_000,
      items: [
        { name: 'NUOC SUOI 500ML', quantity: 3, total: 15_000 },
        { name: 'MI TOM CHUA CAY', quantity: 10, total: 45_000 },
        { name: 'TRUNG GA', quantity: 10, total: 34_000 },
      ],
    },
    html: renderPrintedText(`
        TAP HOA HONG PHAT
     DC: 9 PHAN CHU TRINH, HUE
       DT: 0234 382 0000
         HOA DON BAN LE
NGAY: 08-02-2025  20:31
NV: LAN           SO: 1207
--------------------------------
NUOC SUOI 500ML
   3 x 5.000              15.000
MI TOM CHUA CAY
  10 x 4.500              45.000
TRUNG GA
  10 x 3.400              34.000
--------------------------------
TONG CONG                 94.000
TIEN MAT                 100.000
TRA LAI                    6.000
--------------------------------
       CAM ON QUY KHACH`),
  },
  {
    name: 'parking',
    expected: { merchant: 'BÃI XE CHỢ TRUNG TÂM', date: '2025-10-03', total: 10_000, items: [] },
    html: `<center><b>BÃI XE CHỢ TRUNG TÂM</b><br>Phường Xuân Hòa
      <h3>BIÊN LAI GỬI XE</h3></center>
      <p>Biển số: 59X3-012.45<br>Ngày: 03/10/2025<br>Giờ vào: 14:05 &nbsp; Giờ ra: 17:32<br>Loại xe: Xe máy</p>
      <div class="sum big"><span>Số tiền phải trả:</span><span>10.000đ</span></div>
      <center><p>Giữ vé cẩn thận, mất vé phạt</p></center>`,
  },
  {
    name: 'delivery',
    expected: {
      merchant: 'BÚN CHẢ BÀ SÁU',
      date: '2025-11-16',
      total: 148_000,
      items: [
        { name: 'Bún chả đặc biệt', quantity: 2, total: 120_000 },
        { name: 'Nem cua bể', quantity: 1, total: 28_000 },
      ],
    },
    html: `<center><b class="big">BÚN CHẢ BÀ SÁU</b><br>Đơn giao tận nơi</center>
      <p>Mã đơn: GH-581-2207<br>Ngày đặt: 16/11/2025 11:34</p><hr>
      <div class="sum"><span>2 x Bún chả đặc biệt</span><span>120.000đ</span></div>
      <div class="sum"><span>1 x Nem cua bể</span><span>28.000đ</span></div><hr>
      <div class="sum"><span>Tạm tính</span><span>148.000đ</span></div>
      <div class="sum"><span>Phí giao hàng</span><span>18.000đ</span></div>
      <div class="sum"><span>Giảm giá</span><span>-18.000đ</span></div>
      <div class="sum big"><span>Tổng cộng</span><span>148.000đ</span></div>
      <p>Đã thanh toán qua ví điện tử</p>`,
  },
  {
    name: 'noodles',
    expected: {
      merchant: 'PHỞ GIA TRUYỀN TƯ LÙN',
      date: '2025-12-01',
      total: 175_000,
      items: [
        { name: 'Phở bò tái nạm', quantity: 2, total: 130_000 },
        { name: 'Quẩy giòn', quantity: 3, total: 15_000 },
        { name: 'Trà chanh', quantity: 2, total: 30_000 },
      ],
    },
    html: `<div class="till"><center><h2>PHỞ GIA TRUYỀN TƯ LÙN</h2>23 Hai Bà Trưng, Đà Lạt<h3>PHIẾU TÍNH TIỀN</h3></center>
      <p>Bàn 3 &nbsp;&nbsp; 01/12/2025 07:20</p>
      <table>
        <tr><th>Món</th><th>SL</th><th>T.Tiền</th></tr>
        <tr><td>Phở bò tái nạm</td><td>2</td><td>130.000</td></tr>
        <tr><td>Quẩy giòn</td><td>3</td><td>15.000</td></tr>
        <tr><td>Trà chanh</td><td>2</td><td>30.000</td></tr>
      </table>
      <div class="sum big"><span>Thanh toán</span><span>175.000</span></div></div>`,
  },
  {
    name: 'chain',
    expected: {
      merchant: 'SIÊU THỊ BẾN XUÂN',
      date: '2025-04-17',
      total: 243_900,
      items: [
        { name: 'Dầu gội bồ kết 400ml', quantity: 1, total: 89_000 },
        { name: 'Nấm rơm hộp 200g', quantity: 3, total: 76_500 },
        { name: 'Nước rửa chén quế', quantity: 2, total: 93_400 },
      ],
    },
    html: renderPrintedText(`
<b>         SIÊU THỊ BẾN XUÂN</b>
      31 Lạch Tray, Hải Phòng
        PHIẾU TÍNH TIỀN
Ngày bán: 17/04/2025 19:06  Quầy: 007
-------------------------------------
Mặt hàng        Đơn giá  SL    T.Tiền
-------------------------------------
Dầu gội bồ kết 400ml
  VAT8%          89.000   1    89.000
Nấm rơm hộp 200g
  VAT5%          25.500   3    76.500
Nước rửa chén quế
  VAT8%          46.700   2    93.400
-------------------------------------
TỔNG TIỀN HÀNG                258.900
TỔNG TIỀN ĐÃ GIẢM              15.000
TỔNG TIỀN PHẢI T.TOÁN         243.900
TIỀN KHÁCH TRẢ                250.000
TIỀN TRẢ LẠI                    6.100`),
  },
  {
    name: 'member',
    expected: {
      merchant: 'Tiệm Len Chiều Đông',
      date: '2025-10-28',
      total: 437_000,
      items: [
        { name: 'Len lông cừu', quantity: 4, total: 380_000 },
        { name: 'Kim móc tre', quantity: 1, total: 85_000 },
      ],
    },
    html: `<center><h2>Tiệm Len Chiều Đông</h2>Số 5 ngõ Thổ Quan, Hà Nội</center>
      <p>15:37 28/10/2025 &nbsp; NV: Thu</p><hr>
      <div class="sum"><span>Len lông cừu x4</span><span>380.000</span></div>
      <div class="sum"><span>Kim móc tre x1</span><span>85.000</span></div><hr>
      <div class="sum"><span>Tổng giá trị</span><span>465.000</span></div>
      <div class="sum"><span>Hạng bạc</span><span>-28.000</span></div>
      <div class="sum big"><span>Quý khách trả</span><span>437.000</span></div>
      <div class="sum"><span>Ví điện tử</span><span>437.000</span></div>`,
  },
  {
    name: 'coach',
    expected: { merchant: 'NHÀ XE PHÚC LỘC', date: '2025-07-03', total: 240_000, items: [] },
    html: `<center><h2>NHÀ XE PHÚC LỘC</h2>VÉ XE KHÁCH</center>
      <p>Tuyến: Cần Thơ - Đà Lạt<br>Ngày đi: 06/07/2025 &nbsp; Ghế: B07<br>Hành khách: Lê Minh Tú</p>
      <div class="sum big"><span>Giá vé:</span><span>240.000 đồng</span></div>
      <p>Ngày mua: 03/07/2025 16:20</p>`,
  },
  {
    name: 'card',
    expected: { merchant: 'NHA HANG GIO BIEN', date: '2025-09-20', total: 1_265_000, items: [] },
    html: renderPrintedText(`
      NGAN HANG MIEN DONG
       NHA HANG GIO BIEN
      7 TRAN PHU NHA TRANG
TID: 31700552  MID: 000007210033
DATE/TIME: 20/09/2025 20:44:10
CARD: **** **** **** 7716
BATCH: 000118     TRACE: 002904
SALE
<b>TOTAL:          VND 1,265,000</b>

     NO SIGNATURE REQUIRED
       CUSTOMER COPY`),
  },
  {
    name: 'year',
    expected: {
      merchant: 'PHỞ 1986',
      date: '2025-05-08',
      total: 205_000,
      items: [
        { name: 'Phở tái gầu', quantity: 3, total: 165_000 },
        { name: 'Trà đá', quantity: 2, total: 10_000 },
        { name: 'Bò viên thêm', quantity: 1, total: 30_000 },
      ],
    },
    html: `<div class="till"><center><h2>PHỞ 1986</h2>14 Tô Hiến Thành, Huế</center>
      <p>Bàn 6 &nbsp;&nbsp; 08/05/2025 11:52</p>
      <table>
        <tr><th>Tên món</th><th>SL</th><th>Đơn giá</th><th>Thành tiền</th></tr>
        <tr><td>Phở tái gầu</td><td>3</td><td>55.000</td><td>165.000</td></tr>
        <tr><td>Trà đá</td><td>2</td><td>5.000</td><td>10.000</td></tr>
        <tr><td>Bò viên thêm</td><td>1</td><td>30.000</td><td>30.000</td></tr>
      </table>
      <div class="sum big"><span>Tổng tiền</span><span>205.000</span></div>
      <center><p>Kiểm tra hóa đơn trước khi thanh toán<br>Quét mã QR để thanh toán</p></center></div>`,
  },
  {
    name: 'tablet',
    expected: {
      merchant: 'Paper Boat Coffee',
      date: '2025-08-30',
      total: 214_000,
      items: [
        { name: 'Cold Brew', quantity: 2, total: 136_000 },
        { name: 'Almond Croissant', quantity: 1, total: 78_000 },
      ],
    },
    html: `<center><h2>Paper Boat Coffee</h2>21 Le Loi, Hoi An<br>30 Aug 2025, 15:26</center><hr>
      <div class="sum"><span>Cold Brew × 2</span><span>₫136,000</span></div>
      <div class="sum"><span>Almond Croissant</span><span>₫78,000</span></div><hr>
      <div class="sum"><span>Subtotal</span><span>₫214,000</span></div>
      <div class="sum big"><span>Total</span><span>₫214,000</span></div>
      <div class="sum"><span>Mastercard 4471</span><span>₫214,000</span></div>
      <center><p>Receipt #C318</p></center>`,
  },
  {
    name: 'homestay',
    expected: {
      merchant: 'Nhà Gỗ Trên Đồi',
      date: '2025-03-09',
      total: 1_340_000,
      items: [
        { name: 'Phòng gác mái', quantity: 2, total: 1_100_000 },
        { name: 'Thuê xe đạp', quantity: 3, total: 240_000 },
      ],
    },
    html: `<center><h2>Nhà Gỗ Trên Đồi</h2>Thôn Tả Van, Lào Cai<h3>HÓA ĐƠN THANH TOÁN</h3></center>
      <div class="sum"><span>Khách</span><span>Ms. Ingrid</span></div>
      <div class="sum"><span>Check-in</span><span>07/03/2025</span></div>
      <div class="sum"><span>Check-out</span><span>09/03/2025</span></div><hr>
      <div class="sum"><span>Phòng gác mái x 2</span><span>1,100,000</span></div>
      <div class="sum"><span>Thuê xe đạp x 3</span><span>240,000</span></div><hr>
      <div class="sum big"><span>Tổng cộng</span><span>1,340,000 VND</span></div>`,
  },
  {
    name: 'books',
    expected: {
      merchant: 'NHÀ SÁCH ĐÈN DẦU',
      date: '2025-12-13',
      total: 331_000,
      items: [
        { name: 'Chuyện kể bên bếp lửa', quantity: 2, total: 190_000 },
        { name: 'Vở ô ly 96 trang', quantity: 5, total: 60_000 },
        { name: 'Bản đồ Việt Nam', quantity: 1, total: 81_000 },
      ],
    },
    html: renderPrintedText(`
<b>        NHÀ SÁCH ĐÈN DẦU</b>
  Chợ phiên sách cũ - 0905 000 123
         PHIẾU BÁN LẺ
Số: 0731         13/12/2025 10:05
---------------------------------
1. Chuyện kể bên bếp lửa
   2 cuốn x 95.000        190.000
2. Vở ô ly 96 trang
   5 quyển x 12.000        60.000
3. Bản đồ Việt Nam
   1 tờ x 81.000           81.000
---------------------------------
<b>Tổng tiền:                331.000</b>
    Đổi sách trong vòng 7 ngày`),
  },
];
