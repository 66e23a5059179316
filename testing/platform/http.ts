import { runInThisContext } from 'node:vm';

// Jest's preset installs the `fetch` of React Native, which needs a native module. This restores the one of Node.
globalThis.fetch = runInThisContext('fetch');

export * from '../../src/platform/http';
