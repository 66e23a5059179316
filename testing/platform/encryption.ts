// Node has the browser's Web Crypto.
export * from '@/src/platform/encryption.web';
