export { ReceiptSavedScreen as default } from '@/src/receipts/library/ReceiptSavedScreen';
