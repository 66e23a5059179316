export { ReconcileScreen as default } from '@/src/transactions/reconcile/ReconcileScreen';
