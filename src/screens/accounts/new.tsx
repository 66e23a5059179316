export { NewAccountScreen as default } from '@/src/management/wallets/NewAccountScreen';
