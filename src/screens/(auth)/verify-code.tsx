export { VerifyCodeScreen as default } from '@/src/session/screens/VerifyCodeScreen';
