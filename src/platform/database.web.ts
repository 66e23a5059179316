import { openPrivateFolder } from './privateFiles';
import { createDatabaseOpener } from './sharedDatabase';

export type { Database, OpenOptions, SqlValue, Statements } from './sharedDatabase';

// A reply from the worker that runs SQLite.
type WorkerReply =
  | { id: number; result: unknown }
  | { id: number; error: { name: string; message: string } }
  | { busy: boolean };

interface PendingCall {
  resolve(result: unknown): void;
  reject(error: Error): void;
}

declare global {
  /** The worker that runs SQLite. It is started by index.html. */
  var databaseWorker: Worker | null | undefined;
}

const pendingCalls = new Map<number, PendingCall>();
let lastCallId = 0;
let workerPromise: Promise<Worker> | null = null;

async function callWorker<T>(call: string, ...details: unknown[]): Promise<T> {
  workerPromise ??= startWorker();
  const currentWorker = await workerPromise;
  lastCallId += 1;
  const id = lastCallId;
  return new Promise((resolve, reject) => {
    pendingCalls.set(id, { resolve: resolve as PendingCall['resolve'], reject });
    currentWorker.postMessage({ id, call, details });
  });
}

async function startWorker(): Promise<Worker> {
  await openPrivateFolder();
  globalThis.databaseWorker ??= new Worker('/databaseWorker.mjs', { type: 'module' });
  const newWorker = globalThis.databaseWorker;
  newWorker.onmessage = ({ data }: MessageEvent<WorkerReply>) => {
    if ('busy' in data) {
      setBusy(data.busy);
      return;
    }
    const pendingCall = pendingCalls.get(data.id);
    pendingCalls.delete(data.id);
    if ('error' in data)
      pendingCall?.reject(Object.assign(new Error(data.error.message), { name: data.error.name }));
    else pendingCall?.resolve(data.result);
  };
  // If the worker can't be loaded, the next call starts a new one.
  newWorker.onerror = () => {
    newWorker.terminate();
    globalThis.databaseWorker = null;
    workerPromise = null;
    for (const pendingCall of pendingCalls.values())
      pendingCall.reject(new Error('The database could not be started.'));
    pendingCalls.clear();
  };
  return newWorker;
}

export const openDatabase = createDatabaseOpener(async (name) => {
  await callWorker('open', name);
  return {
    execute: (script) => callWorker('execute', name, script),
    run: (sql, params) => callWorker('run', name, sql, params),
    all: (sql, params) => callWorker('all', name, sql, params),
    close: () => callWorker('close', name),
  };
});

/** Checks whether the database file exists, without creating it. */
export const databaseExists = (name: string): Promise<boolean> => callWorker('exists', name);

const busyListeners = new Set<(busy: boolean) => void>();
let isBusy = false;

function setBusy(busy: boolean): void {
  if (busy === isBusy) return;
  isBusy = busy;
  for (const listener of busyListeners) listener(busy);
}

/** Calls the listener with true if another browser tab blocks the database, and with false when it is free again. */
export function onDatabaseBusy(listener: (busy: boolean) => void): () => void {
  busyListeners.add(listener);
  if (isBusy) listener(true);
  return () => busyListeners.delete(listener);
}
