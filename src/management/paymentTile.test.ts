import { titleIcon } from './paymentTile';

test.each([
  ['Tiền điện', 'lightning-bolt-outline'],
  ['TIỀN ĐIỆN THOẠI và điện', 'lightning-bolt-outline'],
  ['Dien thoai', 'lightning-bolt-outline'],
  ['Cước điện thoại', 'cellphone'],
  ['Điện thoại nhà', 'home-outline'],
  ['Wifi nhà', 'home-outline'],
  ['Tien nha', 'receipt-text-outline'],
  ['Google Drive data', 'cellphone'],
  ['iCloud', 'cloud-outline'],
  ['', 'receipt-text-outline'],
])('selects a suitable icon for a payment: "%s" → %s', (title, icon) => {
  expect(titleIcon(title)).toBe(icon);
});
