export { NewSubscriptionScreen as default } from '@/src/management/subscriptions/NewSubscriptionScreen';
