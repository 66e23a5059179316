export { ReceiptDetailScreen as default } from '@/src/receipts/detail/ReceiptDetailScreen';
