export { RefundScreen as default } from '@/src/transactions/refund/RefundScreen';
