export { EmptyRoom as default } from '@/src/shell/EmptyRoom';
