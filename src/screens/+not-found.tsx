export { UnknownAddress as default } from '@/src/shell/NotFoundScreen';
