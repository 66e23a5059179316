export { writeSealedPhoto as sealPhoto } from './writeSealedPhoto';
