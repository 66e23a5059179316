import { randomUUID } from 'node:crypto';
import {
  isBoolean,
  isCurrencyCode,
  isId,
  isUtcTime,
  isValidAmount,
  isVersion,
  listOf,
  nonBlankText,
  nullable,
  numberBetween,
  oneOf,
  readFields,
  textUpTo,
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

const isFraction = nullable(numberBetween(0, 1));

const isLineItem = (value: unknown): value is LineItem =>
  Boolean(
    readFields(
      value,
      { name: nonBlankText(200), quantity: numberBetween(0, 1_000_000), total: isValidAmount },
      { unitPrice: nullable(numberBetween(0, Number.MAX_SAFE_INTEGER)), confidence: isFraction },
    ),
  );

const addItemIds = (items: LineItem[]) => items.map((item) => ({ id: randomUUID(), ...item }));
const getStatus = (reviewRequired: boolean) => (reviewRequired ? 'review_required' : 'confirmed');

/** Returns the user's receipts, except those of archived transactions. */
const getUndeletedReceipts = (call: ServerCall) =>
  getUndeletedRecords(call, 'receipts').filter(
    ({ transactionId }) => !call.tables.get('transactions', transactionId)?.deletedAt,
  );

const toReply = (row: Rows['receipts']) => ({ receipt: withoutUserId(row) });

export const receiptRoutes: Routes = {
  'GET /v1/receipts': (call) => {
    const transactionId = call.query.get('transactionId');
    const rows = getUndeletedReceipts(call).filter(
      (row) => !transactionId || row.transactionId === transactionId,
    );
    // Only the reply for a single receipt includes its line items.
    return { receipts: rows.map(withoutUserId).map(({ lineItems: _, ...receipt }) => receipt) };
  },
  'GET /v1/receipts/:id': (call) => toReply(findRecord(call, 'receipts', call.params.id)),

  'POST /v1/receipts/duplicates': (call) => {
    const query = readFields(call.body, {
      imageSha256: nonBlankText(64),
      merchant: nullable(textUpTo(2000)),
      purchasedAt: nullable(textUpTo(40)),
      total: nullable(isValidAmount),
    });
    const rows = getUndeletedReceipts(call);
    const day = query.purchasedAt?.slice(0, 10);
    const receiptsWithSamePhoto = rows.filter((row) => row.imageSha256 === query.imageSha256);
    const receiptsOfSamePurchase = rows.filter(
      (row) =>
        !receiptsWithSamePhoto.includes(row) &&
        row.merchant === query.merchant &&
        row.detectedTotal === query.total &&
        day !== undefined &&
        row.purchasedAt?.startsWith(day),
    );
    return {
      duplicates: [
        ...receiptsWithSamePhoto.map((row) => ({ id: row.id, matchType: 'exact_hash' })),
        ...receiptsOfSamePurchase.map((row) => ({ id: row.id, matchType: 'same_purchase' })),
      ],
    };
  },

  'POST /v1/receipts': (call) => {
    const input = readFields(call.body, {
      transactionId: isId,
      storagePath: nonBlankText(400),
      merchant: nullable(textUpTo(2000)),
      detectedTotal: nullable(isValidAmount),
      purchasedAt: nullable(isUtcTime),
      currencyCode: isCurrencyCode,
      confidence: isFraction,
      ocrProvider: nullable(textUpTo(100)),
      reviewRequired: isBoolean,
      rawText: nullable(textUpTo(100_000)),
      imageSha256: nonBlankText(64),
      lineItems: listOf(isLineItem, 100),
    });
    findRecord(call, 'transactions', input.transactionId, 422);
    const photo = call.tables.get('files', `tandry-media/${input.storagePath}`);
    if (photo?.userId !== call.user.id) throw new RequestError(422, 'The photo was not uploaded');
    const status = getStatus(input.reviewRequired);
    return toReply(addRecord(call, 'receipts', { ...input, status, lineItems: addItemIds(input.lineItems) }));
  },

  'PUT /v1/receipts/:id': (call) => {
    const { expectedVersion, ...input } = readFields(call.body, {
      expectedVersion: isVersion,
      merchant: nullable(textUpTo(2000)),
      detectedTotal: nullable(isValidAmount),
      purchasedAt: nullable(isUtcTime),
      reviewRequired: isBoolean,
      lineItems: listOf(isLineItem, 100),
    });
    const row = findRecord(call, 'receipts', call.params.id);
    const status = getStatus(input.reviewRequired);
    const fields = { ...input, status, lineItems: addItemIds(input.lineItems) } as const;
    return toReply(updateRecord(call, 'receipts', row, expectedVersion, fields));
  },

  'POST /v1/ocr/receipt': ({ user: _, settings, body }) => {
    readFields(body, {
      idempotencyKey: isId,
      mimeType: oneOf('image/jpeg'),
      imageBase64: nonBlankText(20_000_000),
    });
    if (!settings.receiptReading) throw new RequestError(503, 'OCR_PROVIDER_UNAVAILABLE');
    return { result: settings.receiptReading };
  },
};
