import { randomUUID } from 'node:crypto';
import {
  amount,
  currency,
  filled,
  flag,
  id,
  instant,
  list,
  nullable,
  number,
  oneOf,
  read,
  text,
  version,
} from './fields';
import { add, change, find, live, shown } from './records';
import { type Call, Refusal, type Routes } from './routing';
import type { Rows } from './tables';

interface Item {
  name: string;
  quantity: number;
  unitPrice?: number | null;
  total: number;
  confidence?: number | null;
}

export interface Receipt {
  id: string;
  transactionId: string;
  storagePath: string;
  merchant: string | null;
  detectedTotal: number | null;
  purchasedAt: string | null;
  currencyCode: string;
  confidence: number | null;
  ocrProvider: string | null;
  reviewRequired: boolean;
  status: 'confirmed' | 'review_required';
  rawText: string | null;
  imageSha256: string;
  lineItems: (Item & { id: string })[];
  version: number;
  createdAt: string;
  updatedAt: string;
  deletedAt: string | null;
}

const share = nullable(number(0, 1));

const isItem = (value: unknown): value is Item =>
  Boolean(
    read(
      value,
      { name: filled(200), quantity: number(0, 1_000_000), total: amount },
      { unitPrice: nullable(number(0, Number.MAX_SAFE_INTEGER)), confidence: share },
    ),
  );

const withIds = (items: Item[]) => items.map((item) => ({ id: randomUUID(), ...item }));
const statusFor = (reviewRequired: boolean) => (reviewRequired ? 'review_required' : 'confirmed');

/** A receipt goes with its transaction. */
const liveReceipts = (call: Call) =>
  live(call, 'receipts').filter(
    ({ transactionId }) => !call.tables.get('transactions', transactionId)?.deletedAt,
  );

const reply = (row: Rows['receipts']) => ({ receipt: shown(row) });

export const receiptRoutes: Routes = {
  'GET /v1/receipts': (call) => {
    const transaction = call.query.get('transactionId');
    const rows = liveReceipts(call).filter((row) => !transaction || row.transactionId === transaction);
    // Without their items, which only the single receipt brings.
    return { receipts: rows.map(shown).map(({ lineItems: _, ...receipt }) => receipt) };
  },
  'GET /v1/receipts/:id': (call) => reply(find(call, 'receipts', call.params.id)),

  'POST /v1/receipts/duplicates': (call) => {
    const query = read(call.body, {
      imageSha256: filled(64),
      merchant: nullable(text(2000)),
      purchasedAt: nullable(text(40)),
      total: nullable(amount),
    });
    const rows = liveReceipts(call);
    const day = query.purchasedAt?.slice(0, 10);
    const samePhoto = rows.filter((row) => row.imageSha256 === query.imageSha256);
    const samePurchase = rows.filter(
      (row) =>
        !samePhoto.includes(row) &&
        row.merchant === query.merchant &&
        row.detectedTotal === query.total &&
        day !== undefined &&
        row.purchasedAt?.startsWith(day),
    );
    return {
      duplicates: [
        ...samePhoto.map((row) => ({ id: row.id, matchType: 'exact_hash' })),
        ...samePurchase.map((row) => ({ id: row.id, matchType: 'same_purchase' })),
      ],
    };
  },

  'POST /v1/receipts': (call) => {
    const given = read(call.body, {
      transactionId: id,
      storagePath: filled(400),
      merchant: nullable(text(2000)),
      detectedTotal: nullable(amount),
      purchasedAt: nullable(instant),
      currencyCode: currency,
      confidence: share,
      ocrProvider: nullable(text(100)),
      reviewRequired: flag,
      rawText: nullable(text(100_000)),
      imageSha256: filled(64),
      lineItems: list(isItem, 100),
    });
    find(call, 'transactions', given.transactionId, 422);
    const photo = call.tables.get('files', `tandry-media/${given.storagePath}`);
    if (photo?.userId !== call.person.id) throw new Refusal(422, 'The photo was not uploaded');
    const status = statusFor(given.reviewRequired);
    return reply(add(call, 'receipts', { ...given, status, lineItems: withIds(given.lineItems) }));
  },

  'PUT /v1/receipts/:id': (call) => {
    const { expectedVersion, ...given } = read(call.body, {
      expectedVersion: version,
      merchant: nullable(text(2000)),
      detectedTotal: nullable(amount),
      purchasedAt: nullable(instant),
      reviewRequired: flag,
      lineItems: list(isItem, 100),
    });
    const row = find(call, 'receipts', call.params.id);
    const status = statusFor(given.reviewRequired);
    const fields = { ...given, status, lineItems: withIds(given.lineItems) } as const;
    return reply(change(call, 'receipts', row, expectedVersion, fields));
  },

  'POST /v1/ocr/receipt': ({ person: _, settings, body }) => {
    read(body, { idempotencyKey: id, mimeType: oneOf('image/jpeg'), imageBase64: filled(20_000_000) });
    if (!settings.receiptReading) throw new Refusal(503, 'OCR_PROVIDER_UNAVAILABLE');
    return { result: settings.receiptReading };
  },
};
