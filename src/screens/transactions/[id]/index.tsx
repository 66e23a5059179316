export { TransactionDetailScreen as default } from '@/src/transactions/detail/TransactionDetailScreen';
