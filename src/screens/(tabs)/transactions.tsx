export { TransactionsScreen as default } from '@/src/transactions/list/TransactionsScreen';
