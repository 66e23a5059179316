import { request } from '@/src/platform/http';
import { TandryApiClient } from '@/src/session/apiClient';
import type { FakeServer } from './server/startFakeServer';

interface ReceiptOptions {
  /** The file name of the photo. Each receipt of a user needs a different name. */
  name?: string;
  occurredAt?: string;
  photo?: Uint8Array;
  /** Whether the user still has to check the receipt. */
  reviewRequired?: boolean;
}

/** Creates a transaction with a receipt and a photo on the server. */
export async function storeReceipt(
  server: FakeServer,
  account: { id: string },
  {
    name = 'lunch',
    occurredAt = '2026-03-02T05:00:00.000Z',
    photo = new Uint8Array([0xff, 0xd8, 1]),
    reviewRequired = false,
  }: ReceiptOptions = {},
) {
  const token = server.signIn(account).access_token;
  const api = new TandryApiClient(server.address);
  const [wallet] = server.stored('wallets', account);
  const transactionFields = {
    title: 'Phở Thìn',
    amount: 90_000,
    kind: 'expense',
    accountId: wallet!.id,
    occurredAt,
  };
  const idempotencyKey = `${account.id}:${name}`;
  const { transaction } = await api.createTransaction(token, transactionFields, idempotencyKey);

  const storagePath = `${account.id}/receipts/${name}.jpg`;
  await request(`${server.address}/storage/v1/object/tandry-media/${storagePath}`, {
    method: 'POST',
    headers: { authorization: `Bearer ${token}`, 'content-type': 'image/jpeg' },
    body: photo,
  });
  const { receipt } = await api.createReceipt(token, {
    transactionId: transaction.id,
    storagePath,
    merchant: 'PHỞ THÌN',
    detectedTotal: 90_000,
    purchasedAt: null,
    currencyCode: 'VND',
    confidence: 0.9,
    ocrProvider: 'ml-kit',
    reviewRequired,
    rawText: null,
    imageSha256: name.padEnd(64, '0'),
    lineItems: [{ name: 'Phở tái', quantity: 2, unitPrice: 45_000, total: 90_000, confidence: 0.9 }],
  });
  return { transactionId: transaction.id, receiptId: receipt.id, storagePath };
}
