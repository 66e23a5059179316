/*
 * Runs photoReader methods in a worker, one for each message. The reply repeats the id of its
 * call, because calls can overlap and finish in a different order. A failed call is answered with
 * the error's message alone.
 */
import { photoReader } from './photoReader';

// A function call that the page sends to the worker that reads photos.

export interface ReaderCall {
  id: number;
  call: keyof typeof photoReader;
  args: unknown[];
}

export type ReaderReply = { id: number; result: unknown } | { id: number; failure: string };

addEventListener('message', async ({ data }: MessageEvent<ReaderCall>) => {
  const { id, call, args } = data;
  const method = photoReader[call] as (...args: unknown[]) => Promise<unknown>;
  try {
    postMessage({ id, result: await method(...args) } satisfies ReaderReply);
  } catch (error) {
    const failure = error instanceof Error ? error.message : String(error);
    postMessage({ id, failure } satisfies ReaderReply);
  }
});
