export { KeepsakesScreen as default } from '@/src/keepsakes/KeepsakesScreen';
