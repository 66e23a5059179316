import { createCipheriv, randomBytes } from 'node:crypto';
import { decryptGuestBackup, exportGuestBackup, restoreGuestBackup } from '@/src/backup/device/guestBackup';
import { deleteFile, readText } from '@/src/platform/files';
import { saveGuestReceipt } from '@/src/receipts/library/guestReceipts';
import { fakeShareSheet } from '@/testing/platform/sharing';
import { aFinanceDocument } from '@/testing/records';

const password = 'mười hai chữ';
const finances = aFinanceDocument({ transactions: 10_000 });
const photos = finances.transactions.slice(0, 200).map(({ id }) => ({ id, bytes: randomBytes(240_000) }));

// Adds two functions that Node 20 doesn't have. Without them, the app would be slower.
Uint8Array.prototype.toBase64 ??= function (this: Uint8Array) {
  return Buffer.from(this.buffer, this.byteOffset, this.byteLength).toString('base64');
};
Uint8Array.fromBase64 ??= (text: string) => new Uint8Array(Buffer.from(text, 'base64'));

async function measureMs(task: () => unknown): Promise<number> {
  const start = performance.now();
  await task();
  return performance.now() - start;
}

const median = (values: number[]): number => values.toSorted((a, b) => a - b)[values.length >> 1]!;

/** Only serializes and encrypts the data, to measure how much of the backup time this takes. */
function serializeAndEncrypt() {
  const encodedPhotos = photos.map(({ bytes }) => bytes.toString('base64'));
  const cipher = createCipheriv('aes-256-gcm', randomBytes(32), randomBytes(12));
  const ciphertext = cipher.update(JSON.stringify({ finances, encodedPhotos }));
  cipher.final();
  return JSON.stringify({ ciphertext: ciphertext.toString('base64') });
}

async function restoreBackup(uri: string): Promise<void> {
  const backup = await decryptGuestBackup(await readText(uri), password);
  await restoreGuestBackup(backup, async () => {});
}

async function backUpAndRestore(): Promise<string> {
  for (const { id, bytes } of photos) {
    await saveGuestReceipt({
      transactionId: id,
      imageBase64: bytes.toString('base64'),
      contentType: 'image/jpeg',
      merchant: '',
      amount: 1,
      purchasedAt: '',
      rawText: null,
      lineItems: [],
    });
  }
  const roundTimes: { encryptionMs: number; backupMs: number; restoreMs: number }[] = [];
  // Repeats all measurements in turn, so that other programs slow them equally.
  while (roundTimes.length < 5) {
    const encryptionMs = await measureMs(serializeAndEncrypt);
    const backupMs = await measureMs(() => exportGuestBackup(finances, password, async () => false));
    const { uri } = fakeShareSheet.files.pop()!;
    roundTimes.push({ encryptionMs, backupMs, restoreMs: await measureMs(() => restoreBackup(uri)) });
    await deleteFile(uri);
  }
  const medianMs = median(roundTimes.map((round) => round.backupMs)).toFixed(0);
  const backupTimeRatio = median(roundTimes.map((round) => round.backupMs / round.encryptionMs)).toFixed(1);
  const medianRestoreMs = median(roundTimes.map((round) => round.restoreMs)).toFixed(0);
  return `${medianMs} ms, ${backupTimeRatio} times the bare encryption; restored in ${medianRestoreMs} ms`;
}

export const benchmarks = [{ name: 'back up 10,000 transactions and 200 photos', run: backUpAndRestore }];
