import type { PaperArtId } from '@/src/design/paperAssets';
import type { CategoryKind } from '@/src/ledger/records';

/** A category can be used for expenses, for income or for both. */
export const categoryKindOptions: readonly { value: CategoryKind; label: string }[] = [
  { value: 'expense', label: 'Khoản chi' },
  { value: 'income', label: 'Khoản thu' },
  { value: 'both', label: 'Cả hai' },
];

export const categoryColors = ['#8C6A7D', '#D46A6A', '#4F8A6B', '#C98A3D', '#5577A8'] as const;

/** The names of the icons are always Vietnamese. */
export const categoryIconOptions: readonly { id: PaperArtId; label: string }[] = [
  { id: 'shopping', label: 'Mua sắm' },
  { id: 'food', label: 'Ăn uống' },
  { id: 'cafe', label: 'Cà phê' },
  { id: 'groceries', label: 'Đi chợ' },
  { id: 'transport', label: 'Di chuyển' },
  { id: 'bills', label: 'Hóa đơn' },
  { id: 'salary', label: 'Lương' },
  { id: 'bonus', label: 'Thưởng' },
  { id: 'investment', label: 'Đầu tư' },
  { id: 'savings', label: 'Tiết kiệm' },
  { id: 'gift', label: 'Quà tặng' },
  { id: 'leisure', label: 'Giải trí' },
  { id: 'health', label: 'Y tế' },
  { id: 'fitness', label: 'Thể thao' },
  { id: 'education', label: 'Học tập' },
  { id: 'beauty', label: 'Làm đẹp' },
  { id: 'vehicle', label: 'Xe cộ' },
  { id: 'pet', label: 'Thú cưng' },
  { id: 'music', label: 'Âm nhạc' },
  { id: 'home', label: 'Nhà cửa' },
  { id: 'security', label: 'Bảo hiểm' },
];
