import { createWorker, type Line, OEM, PSM, type Worker } from 'tesseract.js';
import type { Grey } from './grey';

// Served beside the app: scripts/copy-web-assets.mjs.
const files = `${globalThis.origin}/reader`;

let started: Promise<Worker> | null = null;

/** The recogniser keeps running, since loading its model takes longer than a small receipt. */
export function startRecogniser(): Promise<Worker> {
  started ??= start().catch((failure) => {
    started = null;
    throw failure;
  });
  return started;
}

async function start(): Promise<Worker> {
  const worker = await new Promise<Worker>((resolve, reject) => {
    // A missing model is told to the error handler alone.
    const errorHandler = (failure: unknown) => reject(new Error(String(failure)));
    createWorker('vie', OEM.LSTM_ONLY, {
      workerPath: `${files}/worker.min.js`,
      corePath: `${files}/tesseract-core-simd-lstm.js`,
      langPath: files,
      cacheMethod: 'none',
      workerBlobURL: false,
      errorHandler,
    }).then(resolve, reject);
  });
  await worker.setParameters({ tessedit_pageseg_mode: PSM.SINGLE_BLOCK });
  return worker;
}

/** Reads a column of print, row by row. What takes longer than allowed is broken off. */
export async function recognise({ width, height, data }: Grey, budgetMs: number): Promise<Line[]> {
  const image = new Blob([`P5\n${width} ${height}\n255\n`, data as Uint8Array<ArrayBuffer>]);
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tooLate = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      // It cannot be interrupted, only ended; the next reading starts it anew.
      started?.then((worker) => worker.terminate());
      started = null;
      reject(new Error('OCR_TIMEOUT'));
    }, budgetMs);
  });
  const reading = startRecogniser().then((worker) =>
    worker.recognize(image, {}, { text: false, blocks: true }),
  );
  try {
    const { data: page } = await Promise.race([reading, tooLate]);
    return (page.blocks ?? []).flatMap((block) => block.paragraphs).flatMap(({ lines }) => lines);
  } finally {
    clearTimeout(timer);
  }
}
