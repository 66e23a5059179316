export { SubscriptionDetailScreen as default } from '@/src/management/subscriptions/SubscriptionDetailScreen';
