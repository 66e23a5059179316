export { AuthLayout as default } from '@/src/session/screens/AuthLayout';
