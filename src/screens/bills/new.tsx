export { NewBillScreen as default } from '@/src/management/bills/NewBillScreen';
