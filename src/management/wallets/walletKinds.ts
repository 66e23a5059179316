import type { IconName } from '@/src/design/AppIcon';
import type { AccountKind } from '@/src/ledger/records';

interface WalletKind {
  kind: AccountKind;
  /** In Vietnamese, which is its key in the management texts. */
  label: string;
  icon: IconName;
  /** Where a kind is chosen, it stands beside the others and wants a picture of its own. */
  choiceIcon: IconName;
}

/** In the order in which they are offered. */
export const walletKinds: readonly WalletKind[] = [
  { kind: 'cash', label: 'Tiền mặt', icon: 'cash-multiple', choiceIcon: 'cash-multiple' },
  { kind: 'bank', label: 'Ngân hàng', icon: 'bank-outline', choiceIcon: 'bank-outline' },
  { kind: 'ewallet', label: 'Ví điện tử', icon: 'wallet-outline', choiceIcon: 'wallet-outline' },
  { kind: 'other', label: 'Khác', icon: 'wallet-outline', choiceIcon: 'piggy-bank-outline' },
];

export const walletKind = (kind: string): WalletKind | undefined =>
  walletKinds.find((known) => known.kind === kind);
