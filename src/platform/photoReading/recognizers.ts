import { createWorker, type Line, OEM, PSM, type Worker } from 'tesseract.js';
import type { Grey } from './grayImage';

// Served beside the app: scripts/copy-web-assets.mjs.
const files = `${globalThis.origin}/reader`;

/** Two recognisers read a receipt in little more than half the time of one. */
export const RECOGNISERS = 2;

let started: Promise<Worker[]> | null = null;

/** They keep running, since loading their model takes longer than reading a small receipt. */
export function startRecognisers(): Promise<Worker[]> {
  started ??= Promise.all(Array.from({ length: RECOGNISERS }, start)).catch((failure) => {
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

/** Reads columns of print side by side, each row by row. */
export const recognise = (columns: Grey[], budgetMs: number): Promise<Line[][]> =>
  within(budgetMs, (workers) =>
    Promise.all(columns.map((column, n) => readColumn(workers[n % workers.length]!, column))),
  );

/** Reads a picture in which the recogniser itself has to find the print. */
export const recogniseAnywhere = (picture: Grey, budgetMs: number): Promise<Line[]> =>
  within(budgetMs, async ([worker]) => {
    await worker!.setParameters({ tessedit_pageseg_mode: PSM.AUTO });
    try {
      return await readColumn(worker!, picture);
    } finally {
      await worker!.setParameters({ tessedit_pageseg_mode: PSM.SINGLE_BLOCK });
    }
  });

/** What takes longer than allowed is broken off. */
async function within<Result>(
  budgetMs: number,
  read: (workers: Worker[]) => Promise<Result>,
): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const tooLate = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      // A recogniser cannot be interrupted, only ended; the next reading starts anew.
      started?.then((workers) => Promise.all(workers.map((worker) => worker.terminate())));
      started = null;
      reject(new Error('OCR_TIMEOUT'));
    }, budgetMs);
  });
  try {
    return await Promise.race([startRecognisers().then(read), tooLate]);
  } finally {
    clearTimeout(timer);
  }
}

async function readColumn(worker: Worker, { width, height, data }: Grey): Promise<Line[]> {
  const image = new Blob([`P5\n${width} ${height}\n255\n`, data as Uint8Array<ArrayBuffer>]);
  const { data: page } = await worker.recognize(image, {}, { text: false, blocks: true });
  return (page.blocks ?? []).flatMap((block) => block.paragraphs).flatMap(({ lines }) => lines);
}
