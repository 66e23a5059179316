export { RegisterScreen as default } from '@/src/session/screens/CodeRequestScreen';
