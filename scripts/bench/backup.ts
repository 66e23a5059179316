import { createCipheriv, randomBytes } from 'node:crypto';
import { decryptGuestBackup, exportGuestBackup, restoreGuestBackup } from '@/src/backup/device/guestBackup';
import { deleteFile, readText } from '@/src/platform/files';
import { saveGuestReceipt } from '@/src/receipts/library/guestReceipts';
import { shareSheet } from '@/testing/platform/sharing';
import { aFinanceDocument } from '@/testing/records';

const password = 'mười hai chữ';
const finance = aFinanceDocument({ transactions: 10_000 });
const photos = finance.transactions.slice(0, 200).map(({ id }) => ({ id, bytes: randomBytes(240_000) }));

// As phones and newer browsers do it. Node 20 would go the slow way of older ones, which the bare format doesn't.
Uint8Array.prototype.toBase64 ??= function (this: Uint8Array) {
  return Buffer.from(this.buffer, this.byteOffset, this.byteLength).toString('base64');
};
Uint8Array.fromBase64 ??= (text: string) => new Uint8Array(Buffer.from(text, 'base64'));

async function time(work: () => unknown): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

const middle = (values: number[]): number => values.toSorted((a, b) => a - b)[values.length >> 1]!;

/** What no file of this format can do without. */
function bareFormat() {
  const media = photos.map(({ bytes }) => bytes.toString('base64'));
  const cipher = createCipheriv('aes-256-gcm', randomBytes(32), randomBytes(12));
  const sealed = cipher.update(JSON.stringify({ finance, media }));
  cipher.final();
  return JSON.stringify({ ciphertext: sealed.toString('base64') });
}

async function restore(uri: string): Promise<void> {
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
  const rounds: { bare: number; whole: number; restored: number }[] = [];
  // In turns, so that whatever else the machine does slows down both.
  while (rounds.length < 5) {
    const bare = await time(bareFormat);
    const whole = await time(() => exportGuestBackup(finance, password, async () => false));
    const { uri } = shareSheet.files.pop()!;
    rounds.push({ bare, whole, restored: await time(() => restore(uri)) });
    await deleteFile(uri);
  }
  const whole = middle(rounds.map((round) => round.whole)).toFixed(0);
  const times = middle(rounds.map((round) => round.whole / round.bare)).toFixed(1);
  const restored = middle(rounds.map((round) => round.restored)).toFixed(0);
  return `${whole} ms, ${times} times the bare format; restored in ${restored} ms`;
}

export const rows = [{ name: 'a backup of 10,000 transactions and 200 photos', run: backUpAndRestore }];
