import { guestOwnerId } from '@/src/ledger/guestFinance';
import type { PhotoType } from '@/src/photos/photoPayload';
import { openDatabase, type Statements } from '@/src/platform/database';
import { sharedAttempt } from '@/src/platform/sharedAttempt';
import { decryptLocalPayload, encryptLocalPayload } from '@/src/vault/localSealing';
import type { StoredReceiptLineItem } from '../parser/reading';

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
  await database.execute(tables);
  return database;
});

/** A preview goes with the receipt of which it was made, also when another takes its place. */
const tables = `
  CREATE TABLE IF NOT EXISTS receipts (
    transaction_id TEXT PRIMARY KEY NOT NULL,
    owner_id TEXT NOT NULL,
    encrypted_payload TEXT NOT NULL
  );
  CREATE TABLE IF NOT EXISTS receipt_previews (
    transaction_id TEXT PRIMARY KEY NOT NULL,
    encrypted_preview TEXT NOT NULL
  );
  CREATE TRIGGER IF NOT EXISTS preview_of_changed_receipt AFTER UPDATE ON receipts BEGIN
    DELETE FROM receipt_previews WHERE transaction_id = old.transaction_id;
  END;
  CREATE TRIGGER IF NOT EXISTS preview_of_deleted_receipt AFTER DELETE ON receipts BEGIN
    DELETE FROM receipt_previews WHERE transaction_id = old.transaction_id;
  END;
`;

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

async function readRow(transactionId: string): Promise<Row | null> {
  const database = await receiptDatabase();
  return database.first<Row>(
    'SELECT transaction_id AS id, encrypted_payload AS payload FROM receipts WHERE transaction_id = ? AND owner_id = ?',
    [transactionId, guestOwnerId],
  );
}

export async function getGuestReceipt(transactionId: string): Promise<GuestReceipt | null> {
  const row = await readRow(transactionId);
  return row && open(row);
}

async function readRows(): Promise<Row[]> {
  const database = await receiptDatabase();
  return database.all<Row>(
    'SELECT transaction_id AS id, encrypted_payload AS payload FROM receipts WHERE owner_id = ?',
    [guestOwnerId],
  );
}

/** All receipts, or those of the wanted transactions, in no particular order. One that can't be read fails the list. */
export async function listGuestReceipts(
  isWanted: (transactionId: string) => boolean = () => true,
): Promise<GuestReceipt[]> {
  const rows = await readRows();
  return Promise.all(rows.filter(({ id }) => isWanted(id)).map(open));
}

/** Puts these receipts in place of all others, or leaves everything as it was. */
export async function replaceGuestReceipts(receipts: GuestReceipt[]): Promise<void> {
  await replaceRows(await Promise.all(receipts.map(seal)));
}

/** Gives the way back to the receipts of now. They stay sealed: those that can't be read come back too. */
export async function keepSealedGuestReceipts(): Promise<() => Promise<void>> {
  const rows = await readRows();
  return () => replaceRows(rows);
}

async function replaceRows(rows: Row[]): Promise<void> {
  const database = await receiptDatabase();
  await database.transaction(async (tx) => {
    await tx.run('DELETE FROM receipts WHERE owner_id = ?', [guestOwnerId]);
    for (const row of rows) await insert(tx, row);
  });
}

/** What a list of receipts shows, so that no photo has to be opened for it. */
export interface GuestReceiptPreview extends Pick<GuestReceipt, 'merchant' | 'purchasedAt'> {
  /** Absent when no picture could be made of the photo. */
  thumbnailUri?: string;
}

const sealPreviewFor = (transactionId: string) => `${guestOwnerId}:receipt-preview:${transactionId}`;

/** All receipts by the ids of their transactions, those without a preview too. */
export async function listGuestReceiptPreviews(): Promise<Map<string, GuestReceiptPreview | null>> {
  const database = await receiptDatabase();
  const rows = await database.all<{ id: string; preview: string | null }>(
    `SELECT transaction_id AS id, encrypted_preview AS preview
     FROM receipts LEFT JOIN receipt_previews USING (transaction_id) WHERE owner_id = ?`,
    [guestOwnerId],
  );
  const opened = rows.map(async ({ id, preview }) => {
    const value = preview && (await decryptLocalPayload(preview, sealPreviewFor(id)).catch(() => null));
    return [id, value as GuestReceiptPreview | null] as const;
  });
  return new Map(await Promise.all(opened));
}

/** Opens a receipt to make its preview, and keeps that for as long as the receipt stays the same. */
export async function previewGuestReceipt(
  transactionId: string,
  thumbnailOf: (photoUri: string) => Promise<string>,
): Promise<GuestReceiptPreview | null> {
  const row = await readRow(transactionId);
  if (!row) return null;
  const receipt = await open(row);
  const { merchant, purchasedAt } = receipt;
  const thumbnailUri = await thumbnailOf(guestReceiptPhoto(receipt)).catch(() => undefined);
  const preview = { merchant, purchasedAt, thumbnailUri };
  const sealed = await encryptLocalPayload(preview, sealPreviewFor(transactionId));
  const database = await receiptDatabase();
  await database.run(
    `INSERT OR REPLACE INTO receipt_previews (transaction_id, encrypted_preview)
     SELECT transaction_id, ? FROM receipts WHERE transaction_id = ? AND encrypted_payload = ?`,
    [sealed, transactionId, row.payload],
  );
  return preview;
}

/** As an image view draws it. */
export const guestReceiptPhoto = ({ contentType, imageBase64 }: GuestReceipt): string =>
  `data:${contentType};base64,${imageBase64}`;
