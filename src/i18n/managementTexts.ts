/*
 * Keeps the wording of the management screens as two objects of the same shape, one per language,
 * and `managementCopy` picks one of them. Fixed texts are strings, and texts with values are
 * functions that insert their arguments unchanged, so callers must format dates, weekdays and
 * amounts first. The Vietnamese object defines the shape: a text added there must be added in
 * English too before the code compiles.
 */
import type { Language } from './languages';

/** Short Vietnamese texts for the screens of wallets, categories, bills and subscriptions. */
const vi = {
  walletNew: 'Thêm ví',
  walletType: 'Loại ví',
  walletName: 'Tên ví',
  createWallet: 'Tạo ví',
  currentBalance: 'số dư hiện tại',
  txCount: 'giao dịch',
  oneTx: 'giao dịch',
  transfer: 'Chuyển tiền',
  reconcile: 'Đối soát',
  editWallet: 'Sửa ví',
  close: 'Đóng',

  categories: 'Danh mục',
  expense: 'Chi tiêu',
  income: 'Thu nhập',
  popular: 'Dùng nhiều',
  other: 'Khác',
  items: 'khoản',
  item: 'khoản',
  mine: 'Danh mục của bạn',
  defaultCat: 'Danh mục mặc định',

  billsTitle: 'Hoá đơn',
  addBill: 'Thêm hóa đơn',
  remaining: (month: number) => `Còn phải trả tháng ${month}`,
  paid: 'Đã trả',
  upcoming: 'Sắp đến hạn',
  paidSection: 'Đã thanh toán',
  // Vietnamese nouns have no plural form, so one text fits every number of days.
  due: (date: string, days: number) => `Hạn ${date} · còn ${days} ngày`,
  late: (date: string) => `Quá hạn ${date}`,
  billHint: 'Chạm để đánh dấu đã trả',
  wasDue: (date: string) => `Hạn ${date}`,

  subsTitle: 'Chi phí định kỳ',
  addSub: 'Thêm thuê bao',
  perMonth: 'Mỗi tháng',
  // Expects the amount already converted to millions and formatted: "2,4" gives "≈ 2,4 triệu/năm".
  perYear: (millions: string) => `≈ ${millions} triệu/năm`,
  running: 'Đang chạy',
  paused: 'Tạm dừng',
  pausedShort: 'Tạm dừng',
  // The weekday starts the text, so its first letter appears exactly as the caller passes it.
  everyWeek: (weekday: string) => `${weekday} hằng tuần`,
  everyMonth: (day: number) => `Ngày ${day} hằng tháng`,
  everyMonths: (day: number, months: number) => `Ngày ${day}, ${months} tháng một lần`,
  everyYear: (date: string) => `Ngày ${date} hằng năm`,
  stoppedSince: (date: string) => `Dừng từ ${date}`,
  nextUp: (title: string, date: string) =>
    `Khoản tiếp theo: ${title}, ngày ${date}. TanDry tự ghi khi tới ngày.`,
  /** Shown in device-only mode, where the user records subscription payments by hand. */
  nextToPay: (title: string, date: string) => `Khoản tiếp theo: ${title}, ngày ${date}.`,
};

/**
 * Includes the parameters of the functions, so both languages are called in the same way.
 * `Readonly` prevents assignments at compile time only.
 */
export type ManagementCopy = Readonly<typeof vi>;

/**
 * The parameter types of the functions below come from this annotation.
 */
const en: ManagementCopy = {
  walletNew: 'Add wallet',
  walletType: 'Wallet type',
  walletName: 'Wallet name',
  createWallet: 'Create wallet',
  currentBalance: 'current balance',
  txCount: 'transactions',
  oneTx: 'transaction',
  transfer: 'Transfer',
  reconcile: 'Reconcile',
  editWallet: 'Edit wallet',
  close: 'Close',

  categories: 'Categories',
  expense: 'Expenses',
  income: 'Income',
  popular: 'Most used',
  other: 'Other',
  items: 'items',
  item: 'item',
  mine: 'Your category',
  defaultCat: 'Default category',

  billsTitle: 'Bills',
  addBill: 'Add bill',
  remaining: (month) => `Left to pay in month ${month}`,
  paid: 'Paid',
  upcoming: 'Due soon',
  paidSection: 'Paid',
  // Only 1 takes the singular: 1 gives "1 day left", while 0 gives "0 days left".
  due: (date, days) => `Due ${date} · ${days} ${days === 1 ? 'day' : 'days'} left`,
  late: (date) => `Overdue since ${date}`,
  billHint: 'Tap to mark it as paid',
  wasDue: (date) => `Due ${date}`,

  subsTitle: 'Recurring costs',
  addSub: 'Add subscription',
  perMonth: 'Per month',
  perYear: (millions) => `≈ ${millions}M/year`,
  running: 'Active',
  paused: 'Paused',
  pausedShort: 'Paused',
  everyWeek: (weekday) => `${weekday} every week`,
  everyMonth: (day) => `Day ${day} every month`,
  everyMonths: (day, months) => `Day ${day} every ${months} months`,
  everyYear: (date) => `${date} every year`,
  stoppedSince: (date) => `Paused from ${date}`,
  nextUp: (title, date) => `Next: ${title} on ${date}. TanDry logs it automatically.`,
  nextToPay: (title, date) => `Next: ${title} on ${date}.`,
};

const textsByLanguage: Record<Language, ManagementCopy> = { vi, en };

/**
 * Accepts any string, but only exactly 'en' selects English. 'fr', 'EN' and even 'en-US' give
 * Vietnamese, so a language tag must be reduced to its code before it is passed.
 */
export const managementCopy = (language: string): ManagementCopy =>
  textsByLanguage[language === 'en' ? 'en' : 'vi'];
