export { SubscriptionsScreen as default } from '@/src/management/subscriptions/SubscriptionsScreen';
