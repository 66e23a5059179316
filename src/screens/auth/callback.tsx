export { AuthCallbackScreen as default } from '@/src/session/screens/redirects';
