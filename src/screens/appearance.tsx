export { AppearanceScreen as default } from '@/src/design/AppearanceScreen';
