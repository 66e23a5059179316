import { runInThisContext } from 'node:vm';

// Jest's preset puts the phone's fetch in place, which has no native module behind it here: take Node's own.
globalThis.fetch = runInThisContext('fetch');

export * from '../../src/platform/http';
