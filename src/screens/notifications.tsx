export { NotificationsScreen as default } from '@/src/reminders/NotificationsScreen';
