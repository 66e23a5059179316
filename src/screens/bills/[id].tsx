export { BillDetailScreen as default } from '@/src/management/bills/BillDetailScreen';
