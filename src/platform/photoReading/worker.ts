import { photoReader } from './photoReader';

// Beside the page, whose drawing must not wait for this work. Asked by textReader.web.ts.

export interface ReaderQuestion {
  id: number;
  call: keyof typeof photoReader;
  details: unknown[];
}

export type ReaderAnswer = { id: number; result: unknown } | { id: number; failure: string };

addEventListener('message', async ({ data }: MessageEvent<ReaderQuestion>) => {
  const { id, call, details } = data;
  const answer = photoReader[call] as (...details: unknown[]) => Promise<unknown>;
  try {
    postMessage({ id, result: await answer(...details) } satisfies ReaderAnswer);
  } catch (error) {
    const failure = error instanceof Error ? error.message : String(error);
    postMessage({ id, failure } satisfies ReaderAnswer);
  }
});
