export { BulkTransactionsScreen as default } from '@/src/transactions/bulk/BulkTransactionsScreen';
