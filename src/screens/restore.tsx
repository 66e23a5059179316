export { RestoreScreen as default } from '@/src/backup/screen/RestoreScreen';
