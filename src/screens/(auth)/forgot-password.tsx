export { ForgotPasswordScreen as default } from '@/src/session/screens/CodeRequestScreen';
