import { createWorker, type Line, OEM, PSM, type Worker } from 'tesseract.js';
import type { GrayImage } from './grayImage';

// The URL of the folder that contains the text recognition library.
const recognizerFilesUrl = `${globalThis.origin}/reader`;

/** The number of text recognizers that work at the same time. */
export const RECOGNIZER_COUNT = 2;

let recognizersPromise: Promise<Worker[]> | null = null;

/** Starts the text recognizers, or returns those that are already running. */
export function startRecognizers(): Promise<Worker[]> {
  recognizersPromise ??= Promise.all(Array.from({ length: RECOGNIZER_COUNT }, startRecognizer)).catch(
    (error) => {
      recognizersPromise = null;
      throw error;
    },
  );
  return recognizersPromise;
}

async function startRecognizer(): Promise<Worker> {
  const worker = await new Promise<Worker>((resolve, reject) => {
    // Called if a recognizer can't be started.
    const errorHandler = (error: unknown) => reject(new Error(String(error)));
    createWorker('vie', OEM.LSTM_ONLY, {
      workerPath: `${recognizerFilesUrl}/worker.min.js`,
      corePath: `${recognizerFilesUrl}/tesseract-core-simd-lstm.js`,
      langPath: recognizerFilesUrl,
      cacheMethod: 'none',
      workerBlobURL: false,
      errorHandler,
    }).then(resolve, reject);
  });
  await worker.setParameters({ tessedit_pageseg_mode: PSM.SINGLE_BLOCK });
  return worker;
}

/** Reads several columns of text at the same time. */
export const recognizeColumns = (columns: GrayImage[], timeoutMs: number): Promise<Line[][]> =>
  withTimeout(timeoutMs, (workers) =>
    Promise.all(columns.map((column, n) => recognizeImage(workers[n % workers.length]!, column))),
  );

/** Reads the text in a whole photo. */
export const recognizePhoto = (picture: GrayImage, timeoutMs: number): Promise<Line[]> =>
  withTimeout(timeoutMs, async ([worker]) => {
    await worker!.setParameters({ tessedit_pageseg_mode: PSM.AUTO });
    try {
      return await recognizeImage(worker!, picture);
    } finally {
      await worker!.setParameters({ tessedit_pageseg_mode: PSM.SINGLE_BLOCK });
    }
  });

/** Rejects with "OCR_TIMEOUT" if the task takes longer than `timeoutMs`. */
async function withTimeout<Result>(
  timeoutMs: number,
  read: (workers: Worker[]) => Promise<Result>,
): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeoutPromise = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      // Stops all running recognizers.
      recognizersPromise?.then((workers) => Promise.all(workers.map((worker) => worker.terminate())));
      recognizersPromise = null;
      reject(new Error('OCR_TIMEOUT'));
    }, timeoutMs);
  });
  try {
    return await Promise.race([startRecognizers().then(read), timeoutPromise]);
  } finally {
    clearTimeout(timer);
  }
}

async function recognizeImage(worker: Worker, { width, height, data }: GrayImage): Promise<Line[]> {
  const image = new Blob([`P5\n${width} ${height}\n255\n`, data as Uint8Array<ArrayBuffer>]);
  const { data: page } = await worker.recognize(image, {}, { text: false, blocks: true });
  return (page.blocks ?? []).flatMap((block) => block.paragraphs).flatMap(({ lines }) => lines);
}
