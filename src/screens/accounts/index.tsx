export { AccountsScreen as default } from '@/src/management/wallets/AccountsScreen';
