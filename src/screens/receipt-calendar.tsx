export { ReceiptCalendarScreen as default } from '@/src/receipts/library/ReceiptCalendarScreen';
