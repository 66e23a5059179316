export { CreatePasswordRoute as default } from '@/src/session/screens/CreatePasswordScreen';
