export { BillsScreen as default } from '@/src/management/bills/BillsScreen';
