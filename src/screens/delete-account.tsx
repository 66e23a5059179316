export { DeleteAccountScreen as default } from '@/src/profile/deletion/DeleteAccountScreen';
