export { ResetPasswordScreen as default } from '@/src/session/screens/ResetPasswordScreen';
