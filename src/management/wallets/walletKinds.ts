import type { IconName } from '@/src/design/AppIcon';
import type { AccountKind } from '@/src/ledger/records';

interface WalletKindOption {
  kind: AccountKind;
  /** The Vietnamese name, which is also the translation key. */
  label: string;
  icon: IconName;
  /** The icon in the form for a new wallet. */
  choiceIcon: IconName;
}

/** All kinds of wallets, in the order in which they are shown. */
export const walletKinds: readonly WalletKindOption[] = [
  { kind: 'cash', label: 'Tiền mặt', icon: 'cash-multiple', choiceIcon: 'cash-multiple' },
  { kind: 'bank', label: 'Ngân hàng', icon: 'bank-outline', choiceIcon: 'bank-outline' },
  { kind: 'ewallet', label: 'Ví điện tử', icon: 'wallet-outline', choiceIcon: 'wallet-outline' },
  { kind: 'other', label: 'Khác', icon: 'wallet-outline', choiceIcon: 'piggy-bank-outline' },
];

export const findWalletKind = (kind: string): WalletKindOption | undefined =>
  walletKinds.find((option) => option.kind === kind);
