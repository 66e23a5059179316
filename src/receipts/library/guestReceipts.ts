import { guestOwnerId } from '@/src/ledger/guestFinance';
import { openDatabase, type Statements } from '@/src/platform/database';
import { sharedAttempt } from '@/src/platform/sharedAttempt';
import { decryptLocalPayload, encryptLocalPayload } from '@/src/vault/localSealing';
import type { StoredReceiptLineItem } from '../parser/reading';
import type { PhotoType } from '../photos/photoPayload';

/** The receipt of a transaction that lives on this device alone, with its photo. */
export interface GuestReceipt {
  transactionId: string;
  /** Standard base64. */
  imageBase64: string;
  contentType: PhotoType;
  merchant: string;
  /** Whole dong. */
  amount: number;
  purchasedAt: string;
  rawText: string | null;
  lineItems: StoredReceiptLineItem[];
}

const photoTypes: unknown[] = ['image/jpeg', 'image/png', 'image/webp'] satisfies PhotoType[];
const longestPhoto = 14_000_000;

/** Gives the very record back, or says that it can't be kept. */
export function makeGuestReceipt(receipt: GuestReceipt): GuestReceipt {
  const { transactionId, amount, contentType, imageBase64, lineItems } = receipt;
  const isSound =
    transactionId &&
    Number.isSafeInteger(amount) &&
    amount > 0 &&
    photoTypes.includes(contentType) &&
    imageBase64 &&
    imageBase64.length <= longestPhoto &&
    Array.isArray(lineItems);
  if (!isSound) throw new Error('Ảnh hoặc dữ liệu hóa đơn không hợp lệ.');
  return receipt;
}

const receiptDatabase = sharedAttempt(async () => {
  const database = await openDatabase('tandry-guest-receipts.db');
  await database.execute(
    'CREATE TABLE IF NOT EXISTS receipts (transaction_id TEXT PRIMARY KEY NOT NULL, owner_id TEXT NOT NULL, encrypted_payload TEXT NOT NULL)',
  );
  return database;
});

interface Row {
  id: string;
  payload: string;
}

const sealFor = (transactionId: string) => `${guestOwnerId}:receipt:${transactionId}`;

const seal = async (receipt: GuestReceipt): Promise<Row> => {
  const { transactionId: id } = makeGuestReceipt(receipt);
  return { id, payload: await encryptLocalPayload(receipt, sealFor(id)) };
};

const open = async ({ id, payload }: Row): Promise<GuestReceipt> =>
  makeGuestReceipt((await decryptLocalPayload(payload, sealFor(id))) as GuestReceipt);

const insert = (database: Statements, { id, payload }: Row, onConflict = '') =>
  database.run(
    `INSERT INTO receipts (transaction_id, owner_id, encrypted_payload) VALUES (?, ?, ?) ${onConflict}`,
    [id, guestOwnerId, payload],
  );

/** A transaction has one receipt: a second one takes the place of the first. */
export async function saveGuestReceipt(receipt: GuestReceipt): Promise<void> {
  const row = await seal(receipt);
  await insert(
    await receiptDatabase(),
    row,
    `ON CONFLICT (transaction_id) DO UPDATE SET encrypted_payload = excluded.encrypted_payload
     WHERE owner_id = excluded.owner_id`,
  );
}

export async function getGuestReceipt(transactionId: string): Promise<GuestReceipt | null> {
  const database = await receiptDatabase();
  const row = await database.first<Row>(
    'SELECT transaction_id AS id, encrypted_payload AS payload FROM receipts WHERE transaction_id = ? AND owner_id = ?',
    [transactionId, guestOwnerId],
  );
  return row && open(row);
}

/** All receipts, in no particular order. One that can't be read fails the whole list. */
export async function listGuestReceipts(): Promise<GuestReceipt[]> {
  const database = await receiptDatabase();
  const rows = await database.all<Row>(
    'SELECT transaction_id AS id, encrypted_payload AS payload FROM receipts WHERE owner_id = ?',
    [guestOwnerId],
  );
  return Promise.all(rows.map(open));
}

/** Puts these receipts in place of all others, or leaves everything as it was. */
export async function replaceGuestReceipts(receipts: GuestReceipt[]): Promise<void> {
  const rows = await Promise.all(receipts.map(seal));
  const database = await receiptDatabase();
  await database.transaction(async (tx) => {
    await tx.run('DELETE FROM receipts WHERE owner_id = ?', [guestOwnerId]);
    for (const row of rows) await insert(tx, row);
  });
}
