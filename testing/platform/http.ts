import { runInThisContext } from 'node:vm';

// Restores Node's `fetch`, because Jest's preset installs a version that needs a native module.
globalThis.fetch = runInThisContext('fetch');

export * from '../../src/platform/http';
