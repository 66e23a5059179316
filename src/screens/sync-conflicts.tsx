export { SyncConflictsScreen as default } from '@/src/sync/conflicts/SyncConflictsScreen';
