import { openBackupEnvelope, sealBackupEnvelope } from './backupEnvelope';

export type EnvelopeTask =
  | { name: 'seal'; given: Parameters<typeof sealBackupEnvelope> }
  | { name: 'open'; given: Parameters<typeof openBackupEnvelope> };

export type EnvelopeAnswer = { result: unknown } | { failure: string };

const run = ({ name, given }: EnvelopeTask): Promise<unknown> =>
  name === 'seal' ? sealBackupEnvelope(...given) : openBackupEnvelope(...given);

// Asked by envelopeWork.web.ts.
addEventListener('message', async ({ data }: MessageEvent<EnvelopeTask>) => {
  try {
    postMessage({ result: await run(data) } satisfies EnvelopeAnswer);
  } catch (error) {
    postMessage({ failure: (error as Error).message } satisfies EnvelopeAnswer);
  }
});
