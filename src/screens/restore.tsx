export { RestoreScreen as default } from '@/src/backup/room/RestoreScreen';
