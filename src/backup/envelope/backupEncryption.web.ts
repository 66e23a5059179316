import type { openBackupEnvelope as open, sealBackupEnvelope as seal } from './backupEnvelope';
import type { EnvelopeReply, EnvelopeTask } from './envelopeWorker';

/* Encrypts the backup in a worker, so that the page doesn't freeze. */

export const sealBackupEnvelope: typeof seal = async (...args) =>
  (await runInWorker({ name: 'seal', args })) as string[];

export const openBackupEnvelope: typeof open = (...args) => runInWorker({ name: 'open', args });

async function runInWorker(task: EnvelopeTask): Promise<unknown> {
  const worker = new Worker(new URL('./envelopeWorker', window.location.href));
  try {
    return await new Promise((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<EnvelopeReply>) =>
        'error' in data ? reject(new Error(data.error)) : resolve(data.result);
      worker.onerror = () => reject(new Error('The backup worker failed.'));
      worker.postMessage(task);
    });
  } finally {
    worker.terminate();
  }
}
