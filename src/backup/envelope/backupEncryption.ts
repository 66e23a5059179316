export { openBackupEnvelope, sealBackupEnvelope } from './backupEnvelope';
