export { AccountDetailScreen as default } from '@/src/management/wallets/AccountDetailScreen';
