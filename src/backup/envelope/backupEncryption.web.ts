import type { openBackupEnvelope as open, sealBackupEnvelope as seal } from './backupEnvelope';
import type { EnvelopeAnswer, EnvelopeTask } from './envelopeWorker';

/*
 * Beside the page: a hundred megabytes of text would hold up its drawing for seconds.
 */

export const sealBackupEnvelope: typeof seal = async (...given) =>
  (await work({ name: 'seal', given })) as string[];

export const openBackupEnvelope: typeof open = (...given) => work({ name: 'open', given });

async function work(task: EnvelopeTask): Promise<unknown> {
  const worker = new Worker(new URL('./envelopeWorker', window.location.href));
  try {
    return await new Promise((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<EnvelopeAnswer>) =>
        'failure' in data ? reject(new Error(data.failure)) : resolve(data.result);
      worker.onerror = () => reject(new Error('The backup could not be worked on.'));
      worker.postMessage(task);
    });
  } finally {
    worker.terminate();
  }
}
