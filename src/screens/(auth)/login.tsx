export { LoginScreen as default } from '@/src/session/screens/LoginScreen';
