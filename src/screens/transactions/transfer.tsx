export { NewTransferScreen as default } from '@/src/transactions/transfer/NewTransferScreen';
