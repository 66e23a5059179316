export { CaptureReceiptScreen as default } from '@/src/receipts/capture/screens/CaptureReceiptScreen';
