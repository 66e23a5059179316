export { writeEncryptedPhoto as encryptPhoto } from './writeEncryptedPhoto';
