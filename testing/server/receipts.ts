import { randomUUID } from 'node:crypto';
import {
  amount,
  currency,
  id,
  instant,
  isBoolean,
  list,
  nonBlankText,
  nullable,
  number,
  oneOf,
  readFields,
  text,
  version,
} from './fields';
import { addRecord, findRecord, getUndeletedRecords, updateRecord, withoutUserId } from './records';
import { RequestError, type Routes, type ServerCall } from './routing';
import type { Rows } from './tables';

interface LineItem {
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
  lineItems: (LineItem & { id: string })[];
  version: number;
  createdAt: string;
  updatedAt: string;
  deletedAt: string | null;
}

const fraction = nullable(number(0, 1));

const isLineItem = (value: unknown): value is LineItem =>
  Boolean(
    readFields(
      value,
      { name: nonBlankText(200), quantity: number(0, 1_000_000), total: amount },
      { unitPrice: nullable(number(0, Number.MAX_SAFE_INTEGER)), confidence: fraction },
    ),
  );

const addItemIds = (items: LineItem[]) => items.map((item) => ({ id: randomUUID(), ...item }));
const getStatus = (reviewRequired: boolean) => (reviewRequired ? 'review_required' : 'confirmed');

/** Without receipts whose transaction is archived. */
const getUndeletedReceipts = (call: ServerCall) =>
  getUndeletedRecords(call, 'receipts').filter(
    ({ transactionId }) => !call.tables.get('transactions', transactionId)?.deletedAt,
  );

const toReply = (row: Rows['receipts']) => ({ receipt: withoutUserId(row) });

export const receiptRoutes: Routes = {
  'GET /v1/receipts': (call) => {
    const transaction = call.query.get('transactionId');
    const rows = getUndeletedReceipts(call).filter(
      (row) => !transaction || row.transactionId === transaction,
    );
    // Line items are only included in the reply for a single receipt.
    return { receipts: rows.map(withoutUserId).map(({ lineItems: _, ...receipt }) => receipt) };
  },
  'GET /v1/receipts/:id': (call) => toReply(findRecord(call, 'receipts', call.params.id)),

  'POST /v1/receipts/duplicates': (call) => {
    const query = readFields(call.body, {
      imageSha256: nonBlankText(64),
      merchant: nullable(text(2000)),
      purchasedAt: nullable(text(40)),
      total: nullable(amount),
    });
    const rows = getUndeletedReceipts(call);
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
    const input = readFields(call.body, {
      transactionId: id,
      storagePath: nonBlankText(400),
      merchant: nullable(text(2000)),
      detectedTotal: nullable(amount),
      purchasedAt: nullable(instant),
      currencyCode: currency,
      confidence: fraction,
      ocrProvider: nullable(text(100)),
      reviewRequired: isBoolean,
      rawText: nullable(text(100_000)),
      imageSha256: nonBlankText(64),
      lineItems: list(isLineItem, 100),
    });
    findRecord(call, 'transactions', input.transactionId, 422);
    const photo = call.tables.get('files', `tandry-media/${input.storagePath}`);
    if (photo?.userId !== call.user.id) throw new RequestError(422, 'The photo was not uploaded');
    const status = getStatus(input.reviewRequired);
    return toReply(addRecord(call, 'receipts', { ...input, status, lineItems: addItemIds(input.lineItems) }));
  },

  'PUT /v1/receipts/:id': (call) => {
    const { expectedVersion, ...input } = readFields(call.body, {
      expectedVersion: version,
      merchant: nullable(text(2000)),
      detectedTotal: nullable(amount),
      purchasedAt: nullable(instant),
      reviewRequired: isBoolean,
      lineItems: list(isLineItem, 100),
    });
    const row = findRecord(call, 'receipts', call.params.id);
    const status = getStatus(input.reviewRequired);
    const fields = { ...input, status, lineItems: addItemIds(input.lineItems) } as const;
    return toReply(updateRecord(call, 'receipts', row, expectedVersion, fields));
  },

  'POST /v1/ocr/receipt': ({ user: _, settings, body }) => {
    readFields(body, {
      idempotencyKey: id,
      mimeType: oneOf('image/jpeg'),
      imageBase64: nonBlankText(20_000_000),
    });
    if (!settings.receiptReading) throw new RequestError(503, 'OCR_PROVIDER_UNAVAILABLE');
    return { result: settings.receiptReading };
  },
};
