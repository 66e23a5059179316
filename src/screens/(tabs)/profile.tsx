export { ProfileScreen as default } from '@/src/profile/hub/ProfileScreen';
