import { runInThisContext } from 'node:vm';

// Uses Node's own `fetch`, because the version from Jest doesn't work here.
globalThis.fetch = runInThisContext('fetch');

export * from '../../src/platform/http';
