/*
 * Serves receipts: listing, reading, duplicate search, creation and correction, plus a reading of
 * a receipt photo. A receipt belongs to a transaction and to an uploaded photo, and creation
 * checks that both are the user's before storing anything. The list and the duplicate search leave
 * out receipts whose transaction is archived. The status isn't accepted from the client but
 * derived from `reviewRequired` on each save.
 */
import { randomUUID } from 'node:crypto';
import {
  isBoolean,
  isCurrencyCode,
  isId,
  isListOf,
  isNonBlankText,
  isNullOr,
  isNumberBetween,
  isOneOf,
  isTextUpTo,
  isUtcTime,
  isValidAmount,
  isVersion,
  readFields,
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
  /**
   * Items get their ids from the server, so the type of an incoming `LineItem` has none.
   */
  lineItems: (LineItem & { id: string })[];
  version: number;
  createdAt: string;
  updatedAt: string;
  deletedAt: string | null;
}

/**
 * Null is allowed because a confidence may be unknown; otherwise it runs from 0 to 1.
 */
const isFraction = isNullOr(isNumberBetween(0, 1));

const isLineItem = (value: unknown): value is LineItem =>
  Boolean(
    readFields(
      value,
      { name: isNonBlankText(200), quantity: isNumberBetween(0, 1_000_000), total: isValidAmount },
      { unitPrice: isNullOr(isNumberBetween(0, Number.MAX_SAFE_INTEGER)), confidence: isFraction },
    ),
  );

/**
 * Runs on creation and on correction alike, so line items don't keep the ids they had in the
 * stored receipt.
 */
const addItemIds = (items: LineItem[]) => items.map((item) => ({ id: randomUUID(), ...item }));
const getReceiptStatus = (reviewRequired: boolean) => (reviewRequired ? 'review_required' : 'confirmed');

/** Returns the user's receipts. Receipts of archived transactions are not included. */
const getUndeletedReceipts = (call: ServerCall) =>
  getUndeletedRecords(call, 'receipts').filter(
    ({ transactionId }) => !call.tables.get('transactions', transactionId)?.deletedAt,
  );

const createReply = (row: Rows['receipts']) => ({ receipt: withoutUserId(row) });

export const receiptRoutes: Routes = {
  'GET /v1/receipts': (call) => {
    const transactionId = call.query.get('transactionId');
    // Without a `transactionId` in the query, all of the user's undeleted receipts pass.
    const rows = getUndeletedReceipts(call).filter(
      (row) => !transactionId || row.transactionId === transactionId,
    );
    // The list of receipts doesn't include their line items.
    return { receipts: rows.map(withoutUserId).map(({ lineItems: _, ...receipt }) => receipt) };
  },
  'GET /v1/receipts/:id': (call) => createReply(findRecord(call, 'receipts', call.params.id)),

  'POST /v1/receipts/duplicates': (call) => {
    const query = readFields(call.body, {
      imageSha256: isNonBlankText(64),
      merchant: isNullOr(isTextUpTo(2000)),
      purchasedAt: isNullOr(isTextUpTo(40)),
      total: isNullOr(isValidAmount),
    });
    const rows = getUndeletedReceipts(call);
    // Keeps only the date part, so "2025-03-04T09:15:00.000Z" becomes "2025-03-04". Without a
    // purchase time this is `undefined`, and the search below then finds no receipts of the same
    // purchase.
    const purchaseDay = query.purchasedAt?.slice(0, 10);
    const receiptsWithSamePhoto = rows.filter((row) => row.imageSha256 === query.imageSha256);
    // Merchant and total must be exactly equal, where null also equals null, but the time of day
    // may differ. Receipts with the same photo are skipped so that no receipt is reported twice.
    const receiptsOfSamePurchase = rows.filter(
      (row) =>
        !receiptsWithSamePhoto.includes(row) &&
        row.merchant === query.merchant &&
        row.detectedTotal === query.total &&
        purchaseDay !== undefined &&
        row.purchasedAt?.startsWith(purchaseDay),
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
      storagePath: isNonBlankText(400),
      merchant: isNullOr(isTextUpTo(2000)),
      detectedTotal: isNullOr(isValidAmount),
      purchasedAt: isNullOr(isUtcTime),
      currencyCode: isCurrencyCode,
      confidence: isFraction,
      ocrProvider: isNullOr(isTextUpTo(100)),
      reviewRequired: isBoolean,
      rawText: isNullOr(isTextUpTo(100_000)),
      imageSha256: isNonBlankText(64),
      lineItems: isListOf(isLineItem, 100),
    });
    // Answers 422 and not the usual 404, because the bad id is in the body and not in the path.
    findRecord(call, 'transactions', input.transactionId, 422);
    const photo = call.tables.get('files', `tandry-media/${input.storagePath}`);
    // A missing photo gives `undefined` here, so it is refused in the same way as a photo of
    // another user.
    if (photo?.userId !== call.user.id) throw new RequestError(422, 'The photo was not uploaded');
    const status = getReceiptStatus(input.reviewRequired);
    // `lineItems` comes after `...input` so that the items with ids replace the ones from the
    // request.
    return createReply(
      addRecord(call, 'receipts', { ...input, status, lineItems: addItemIds(input.lineItems) }),
    );
  },

  'PUT /v1/receipts/:id': (call) => {
    // The photo, transaction, currency and raw text aren't among these fields, so a correction
    // leaves them as they were. The line items are replaced as a whole, so an item left out of the
    // request is dropped.
    const { expectedVersion, ...input } = readFields(call.body, {
      expectedVersion: isVersion,
      merchant: isNullOr(isTextUpTo(2000)),
      detectedTotal: isNullOr(isValidAmount),
      purchasedAt: isNullOr(isUtcTime),
      reviewRequired: isBoolean,
      lineItems: isListOf(isLineItem, 100),
    });
    const row = findRecord(call, 'receipts', call.params.id);
    const status = getReceiptStatus(input.reviewRequired);
    const fields = { ...input, status, lineItems: addItemIds(input.lineItems) } as const;
    return createReply(updateRecord(call, 'receipts', row, expectedVersion, fields));
  },

  'POST /v1/ocr/receipt': ({ user: _, settings, body }) => {
    // The body is only checked for its form. The image isn't read: the result is the reading from
    // the settings, whatever the photo shows.
    readFields(body, {
      idempotencyKey: isId,
      mimeType: isOneOf('image/jpeg'),
      imageBase64: isNonBlankText(20_000_000),
    });
    // An empty setting stands for a reading service that is unavailable.
    if (!settings.receiptReading) throw new RequestError(503, 'OCR_PROVIDER_UNAVAILABLE');
    return { result: settings.receiptReading };
  },
};
