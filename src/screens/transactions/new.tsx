export { NewTransactionScreen as default } from '@/src/transactions/entry/NewTransactionScreen';
