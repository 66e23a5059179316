/*
 * Passes text-reading calls to a web worker and returns each answer as a promise. A call takes the
 * next number, waits in `pendingCalls` under it and is posted to the worker; the reply with that
 * number settles the promise. The calls share one worker, which starts with the first call and is
 * replaced after an error.
 */
import type { ReaderCall, ReaderReply } from './photoReading/worker';
import type { TextReader } from './textReader';

export type {
  BoundingBox,
  QuarterTurn,
  RecognitionResult,
  RecognizedLine,
  RecognizedWord,
  TextReader,
} from './textReader';

interface PendingCall {
  resolve(result: unknown): void;
  reject(error: Error): void;
}

const pendingCalls = new Map<number, PendingCall>();
let lastCallId = 0;
let worker: Worker | null = null;

const createWorkerCall =
  <Call extends keyof Required<TextReader>>(call: Call) =>
  (...args: Parameters<Required<TextReader>[Call]>): ReturnType<Required<TextReader>[Call]> =>
    new Promise((resolve, reject) => {
      worker ??= startWorker();
      lastCallId += 1;
      const id = lastCallId;
      pendingCalls.set(id, { resolve, reject });
      worker.postMessage({ id, call, args } satisfies ReaderCall);
    }) as ReturnType<Required<TextReader>[Call]>;

function startWorker(): Worker {
  const newWorker = new Worker(new URL('./photoReading/worker', window.location.href));
  newWorker.onmessage = ({ data }: MessageEvent<ReaderReply>) => {
    // The number links a reply to its caller, so replies may come in any order: with calls 1 and 2
    // waiting, a reply with id 2 settles the second and leaves the first waiting.
    const pendingCall = pendingCalls.get(data.id);
    pendingCalls.delete(data.id);
    if ('failure' in data) pendingCall?.reject(new Error(data.failure));
    else pendingCall?.resolve(data.result);
  };
  // If the worker can't be loaded, the next call starts a new one.
  newWorker.onerror = () => {
    // A terminated worker sends no more replies, so the waiting calls are rejected below.
    // Otherwise their promises would never settle.
    newWorker.terminate();
    worker = null;
    for (const { reject } of pendingCalls.values())
      reject(new Error('The text reader could not be started.'));
    pendingCalls.clear();
  };
  return newWorker;
}

export const textReader: Required<TextReader> = {
  prepare: createWorkerCall('prepare'),
  open: createWorkerCall('open'),
  select: createWorkerCall('select'),
  inspect: createWorkerCall('inspect'),
  direction: createWorkerCall('direction'),
  inspectWhole: createWorkerCall('inspectWhole'),
  crop: createWorkerCall('crop'),
  close: createWorkerCall('close'),
};
