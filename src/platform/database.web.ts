import { privateFiles } from './privateFiles';
import { databaseOpener } from './sharedDatabase';

export type { Database, OpenOptions, SqlValue, Statements } from './sharedDatabase';

// SQLite can use the browser's private files in a worker only: public/databaseWorker.mjs.
type Answer =
  | { id: number; result: unknown }
  | { id: number; error: { name: string; message: string } }
  | { busy: boolean };

interface Question {
  resolve(result: unknown): void;
  reject(error: Error): void;
}

declare global {
  /** Started by the page before the app is there, and ended by it when the person leaves. */
  var databaseWorker: Worker | null | undefined;
}

const questions = new Map<number, Question>();
let questionsAsked = 0;
let worker: Promise<Worker> | null = null;

async function ask<T>(call: string, ...details: unknown[]): Promise<T> {
  worker ??= startWorker();
  const asked = await worker;
  questionsAsked += 1;
  const id = questionsAsked;
  return new Promise((resolve, reject) => {
    questions.set(id, { resolve: resolve as Question['resolve'], reject });
    asked.postMessage({ id, call, details });
  });
}

async function startWorker(): Promise<Worker> {
  await privateFiles();
  globalThis.databaseWorker ??= new Worker('/databaseWorker.mjs', { type: 'module' });
  const started = globalThis.databaseWorker;
  started.onmessage = ({ data }: MessageEvent<Answer>) => {
    if ('busy' in data) {
      tellBusy(data.busy);
      return;
    }
    const question = questions.get(data.id);
    questions.delete(data.id);
    if ('error' in data)
      question?.reject(Object.assign(new Error(data.error.message), { name: data.error.name }));
    else question?.resolve(data.result);
  };
  // It could not be loaded: the next question starts it anew.
  started.onerror = () => {
    started.terminate();
    globalThis.databaseWorker = null;
    worker = null;
    for (const question of questions.values())
      question.reject(new Error('The database could not be started.'));
    questions.clear();
  };
  return started;
}

export const openDatabase = databaseOpener(async (name) => {
  await ask('open', name);
  return {
    execute: (script) => ask('execute', name, script),
    run: (sql, params) => ask('run', name, sql, params),
    all: (sql, params) => ask('all', name, sql, params),
    close: () => ask('close', name),
  };
});

/** Looks without creating the file, as opening it would. */
export const databaseExists = (name: string): Promise<boolean> => ask('exists', name);

const busyListeners = new Set<(busy: boolean) => void>();
let isBusy = false;

function tellBusy(busy: boolean): void {
  if (busy === isBusy) return;
  isBusy = busy;
  for (const listener of busyListeners) listener(busy);
}

/**
 * Tells when another tab holds the databases, at once if that is so already. Everything asked of them waits
 * meanwhile and goes on by itself when that tab closes.
 */
export function onDatabaseBusy(listener: (busy: boolean) => void): () => void {
  busyListeners.add(listener);
  if (isBusy) listener(true);
  return () => busyListeners.delete(listener);
}
