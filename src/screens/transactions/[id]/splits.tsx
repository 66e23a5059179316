export { TransactionSplitsScreen as default } from '@/src/transactions/splits/TransactionSplitsScreen';
