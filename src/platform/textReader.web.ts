import type { ReaderAnswer, ReaderQuestion } from './photoReading/worker';
import type { TextReader } from './textReader';

export type {
  PhotoReading,
  QuarterTurn,
  ReadBox,
  ReadLine,
  ReadWord,
  TextReader,
} from './textReader';

interface Waiting {
  resolve(result: unknown): void;
  reject(error: Error): void;
}

const waiting = new Map<number, Waiting>();
let questionsAsked = 0;
let worker: Worker | null = null;

const asks =
  <Call extends keyof Required<TextReader>>(call: Call) =>
  (...details: Parameters<Required<TextReader>[Call]>): ReturnType<Required<TextReader>[Call]> =>
    new Promise((resolve, reject) => {
      worker ??= startWorker();
      questionsAsked += 1;
      const id = questionsAsked;
      waiting.set(id, { resolve, reject });
      worker.postMessage({ id, call, details } satisfies ReaderQuestion);
    }) as ReturnType<Required<TextReader>[Call]>;

function startWorker(): Worker {
  const started = new Worker(new URL('./photoReading/worker', window.location.href));
  started.onmessage = ({ data }: MessageEvent<ReaderAnswer>) => {
    const question = waiting.get(data.id);
    waiting.delete(data.id);
    if ('failure' in data) question?.reject(new Error(data.failure));
    else question?.resolve(data.result);
  };
  // It could not be loaded: the next question starts it anew.
  started.onerror = () => {
    started.terminate();
    worker = null;
    for (const { reject } of waiting.values()) reject(new Error('The text reader could not be started.'));
    waiting.clear();
  };
  return started;
}

export const textReader: Required<TextReader> = {
  prepare: asks('prepare'),
  open: asks('open'),
  select: asks('select'),
  inspect: asks('inspect'),
  direction: asks('direction'),
  inspectWhole: asks('inspectWhole'),
  crop: asks('crop'),
  close: asks('close'),
};
