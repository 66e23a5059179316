// Node has the same Web Crypto API as browsers.
export * from '@/src/platform/encryption.web';
