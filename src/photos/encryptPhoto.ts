export { writeSealedPhoto as sealPhoto } from './writeEncryptedPhoto';
