// The router would list all pages here.
export { UnknownAddress as default } from '@/src/shell/NotFoundScreen';
