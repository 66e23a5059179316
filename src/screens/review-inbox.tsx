export { ReviewInboxScreen as default } from '@/src/transactions/review/ReviewInboxScreen';
