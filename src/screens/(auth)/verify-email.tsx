export { VerifyEmailScreen as default } from '@/src/session/screens/redirects';
