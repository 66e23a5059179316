export { redirectSystemPath } from '@/src/shell/gates/bootstrapIntentGate';
