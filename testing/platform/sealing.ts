// Node has the browser's Web Crypto.
export * from '@/src/platform/sealing.web';
