import { openBackupEnvelope, sealBackupEnvelope } from './backupEnvelope';

export type EnvelopeTask =
  | { name: 'seal'; args: Parameters<typeof sealBackupEnvelope> }
  | { name: 'open'; args: Parameters<typeof openBackupEnvelope> };

export type EnvelopeReply = { result: unknown } | { error: string };

const runEnvelopeTask = ({ name, args }: EnvelopeTask): Promise<unknown> =>
  name === 'seal' ? sealBackupEnvelope(...args) : openBackupEnvelope(...args);

// Encrypts and decrypts backups for backupEncryption.web.ts.
addEventListener('message', async ({ data }: MessageEvent<EnvelopeTask>) => {
  try {
    postMessage({ result: await runEnvelopeTask(data) } satisfies EnvelopeReply);
  } catch (error) {
    postMessage({ error: (error as Error).message } satisfies EnvelopeReply);
  }
});
