import { createCipheriv, randomBytes } from 'node:crypto';
import { exportGuestBackup } from '@/src/backup/device/guestBackup';
import { replaceGuestReceipts } from '@/src/receipts/library/guestReceipts';
import { aFinanceDocument } from '@/testing/records';

const finance = aFinanceDocument({ transactions: 10_000 });
const photos = finance.transactions.slice(0, 200).map(({ id }) => ({ id, bytes: randomBytes(240_000) }));

async function time(work: () => unknown): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

/** What no file of this format can do without. */
function bareFormat() {
  const media = photos.map(({ bytes }) => bytes.toString('base64'));
  const cipher = createCipheriv('aes-256-gcm', randomBytes(32), randomBytes(12));
  const sealed = cipher.update(JSON.stringify({ finance, media }));
  cipher.final();
  return JSON.stringify({ ciphertext: sealed.toString('base64') });
}

async function backUp(): Promise<string> {
  await replaceGuestReceipts(
    photos.map(({ id, bytes }) => ({
      transactionId: id,
      imageBase64: bytes.toString('base64'),
      contentType: 'image/jpeg',
      merchant: '',
      amount: 1,
      purchasedAt: '',
      rawText: null,
      lineItems: [],
    })),
  );
  const bare = await time(bareFormat);
  const whole = await time(() => exportGuestBackup(finance, 'mười hai chữ'));
  return `${whole.toFixed(0)} ms, of which the bare format takes ${bare.toFixed(0)} ms`;
}

export const rows = [{ name: 'a backup of 10,000 transactions and 200 photos', run: backUp }];
