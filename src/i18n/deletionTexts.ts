/*
 * Holds the wording of the account deletion screen as one object per language, and `deleteCopy`
 * returns the shared object itself, not a copy.
 */
import type { Language } from './languages';

const vi = {
  header: 'Xoá tài khoản',
  warnTitle: 'Sẽ bị xoá vĩnh viễn',
  items: [
    'Tài khoản đăng nhập của bạn',
    'Ảnh hoá đơn riêng tư đã lưu trên cloud',
    'Dữ liệu tài chính trên máy chủ: ví, giao dịch, túi, hoá đơn',
  ],
  keepTip: 'Muốn giữ dữ liệu?',
  keepLink: 'Tạo bản sao .tandry',
  keepTail: 'trước khi xoá.',
};

/**
 * `typeof vi` makes a missing key a compile error. `items` is only typed as a list of strings,
 * though, so a different number of entries goes unnoticed.
 */
const en: typeof vi = {
  header: 'Delete account',
  warnTitle: 'Will be permanently deleted',
  items: [
    'Your sign-in account',
    'Private receipt photos stored in the cloud',
    'Financial data on the server: wallets, transactions, pockets, bills',
  ],
  keepTip: 'Want to keep your data?',
  keepLink: 'Create a .tandry backup',
  keepTail: 'before deleting.',
};

/** Returns the texts for the screen that deletes an account. */
export const deleteCopy = (language: Language) => (language === 'vi' ? vi : en);
