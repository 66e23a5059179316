export { UnknownAddress as default } from '@/src/shell/UnknownAddress';
