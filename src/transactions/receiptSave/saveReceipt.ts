import type { Transaction } from '@/src/ledger/records';
import type { TransactionCreateRequest } from '@/src/ledger/writeRequests';
import { fileInfo, readBase64 } from '@/src/platform/files';
import type { PendingReceiptDraft } from '@/src/receipts/drafts/pendingDraft';
import {
  pinPendingReceiptRequest,
  removePendingReceiptDraft,
  resetPendingReceiptAttempt,
  updatePendingReceiptProgress,
} from '@/src/receipts/drafts/pendingDrafts';
import type { CloudReceipt } from '@/src/receipts/library/cloudReceipt';
import { getGuestReceipt, makeGuestReceipt, saveGuestReceipt } from '@/src/receipts/library/guestReceipts';
import { rememberReceipt } from '@/src/receipts/library/receiptMemory';
import { seedReceiptPhotoCache } from '@/src/receipts/library/receiptPhotoCache';
import { calendarReceiptDay } from '@/src/receipts/receiptDays';
import type { TandryApiClient } from '@/src/session/apiClient';
import type { AuthSession } from '@/src/session/useAuth';
import { currentId } from '@/src/sync/queue/currentId';
import type { Transactions } from '@/src/sync/TransactionsProvider';
import type { DuplicateChoice, StoredDuplicate } from './duplicates';
import { durableReceiptStoragePath, inspectReceiptImage, uploadReceiptImage } from './receiptImageStorage';

/*
 * A receipt draft becomes a transaction with its receipt. The road may end at any moment: the app is closed, an answer is
 * lost. So each step outside the device has a name that stays the same, and is written down before the next one. Whoever
 * saves again goes the same road and finds what is there already.
 */

export interface ReceiptSaving {
  draft: PendingReceiptDraft;
  /** Counts only until a first one was written down. */
  request: TransactionCreateRequest;
  /** Hears of the draft after each step that was written down. */
  onDraft(draft: PendingReceiptDraft): void;
}

export interface SavedReceipt {
  /** Only receipts of an account have one. */
  receiptId?: string;
  transactionId: string;
  /** "YYYY-MM"; empty when nobody knows. */
  month: string;
}

/** The draft on its way, always as it was last written down. */
function onTheRoad({ draft, request, onDraft }: ReceiptSaving) {
  const road = {
    draft,
    async goOn(step: Promise<PendingReceiptDraft>) {
      road.draft = await step;
      onDraft(road.draft);
    },
    /** Gives the request that counts from now on. */
    async pin() {
      await road.goOn(pinPendingReceiptRequest(road.draft, request));
      return road.draft.transactionRequest!;
    },
  };
  return road;
}

/** A draft loses its photo when it is cleared away: what was cut short then was the very last step. */
const hasLostPhoto = async ({ imageUri }: PendingReceiptDraft) => (await fileInfo(imageUri)) === null;

const monthOf = ({ purchasedAt }: PendingReceiptDraft, { occurredAt }: TransactionCreateRequest) =>
  calendarReceiptDay({ purchasedAt }, occurredAt)?.slice(0, 7) ?? '';

/** Without an account: the draft's id is the transaction's, so that it is made only once. */
export async function saveReceiptOnDevice(
  saving: ReceiptSaving,
  { transactions, create }: Pick<Transactions, 'transactions' | 'create'>,
): Promise<SavedReceipt> {
  const road = onTheRoad(saving);
  const request = await road.pin();
  const known = road.draft.transactionId;
  if (known && (await hasLostPhoto(road.draft)) && (await getGuestReceipt(known))) {
    await removePendingReceiptDraft(road.draft);
    return { transactionId: known, month: monthOf(road.draft, request) };
  }
  const image = await inspectReceiptImage(road.draft.imageUri);
  if (known && !transactions.some(({ id }) => id === known)) {
    throw new Error('Không tìm thấy giao dịch của bản nháp hóa đơn.');
  }
  const { id: transactionId } = await create(request, known ?? road.draft.id);
  if (!known) await road.goOn(updatePendingReceiptProgress(road.draft, { transactionId }));

  const { rawText, lineItems } = road.draft;
  await saveGuestReceipt(
    makeGuestReceipt({
      transactionId,
      imageBase64: await readBase64(road.draft.imageUri),
      contentType: image.contentType,
      merchant: request.title,
      amount: request.amount,
      purchasedAt: request.occurredAt,
      rawText,
      lineItems,
    }),
  );
  await removePendingReceiptDraft(road.draft);
  return { transactionId, month: monthOf(road.draft, request) };
}

interface Account {
  session: AuthSession;
  api: TandryApiClient;
  /** Asks the person about a receipt that may be the same. */
  ask(duplicate: StoredDuplicate): Promise<DuplicateChoice>;
}

/** Gives the stored receipt instead when the person would rather see that one, and null when they broke it off. */
export async function saveReceiptInAccount(
  saving: ReceiptSaving,
  { session, api, ask }: Account,
): Promise<SavedReceipt | StoredDuplicate | null> {
  const owner = session.user.id;
  const road = onTheRoad(saving);
  const known = road.draft.transactionId;
  if (known && (await hasLostPhoto(road.draft))) {
    const stored = await api.findReceiptByTransaction<CloudReceipt>(session.access_token, known);
    if (stored) {
      await removePendingReceiptDraft(road.draft);
      return { receiptId: stored.id, transactionId: known, month: monthOf(road.draft, saving.request) };
    }
  }
  const image = await inspectReceiptImage(road.draft.imageUri);

  const { duplicates } = await api.findDuplicateReceipts<{ duplicates: { id: string; matchType: string }[] }>(
    session.access_token,
    {
      imageSha256: image.sha256,
      merchant: saving.request.title,
      purchasedAt: road.draft.purchasedAt,
      total: saving.request.amount,
    },
  );
  if (duplicates[0]) {
    const duplicate = { id: duplicates[0].id, exact: duplicates[0].matchType === 'exact_hash' };
    const choice = await ask(duplicate);
    if (choice !== 'save') return choice === 'view' ? duplicate : null;
  }

  const request = await road.pin();
  if (!durableReceiptStoragePath(owner, road.draft.storagePath)) {
    const { bytes, ...identity } = image;
    const upload = { userId: owner, receiptId: road.draft.id, image: bytes, ...identity };
    const storagePath = await uploadReceiptImage(upload);
    await road.goOn(updatePendingReceiptProgress(road.draft, { storagePath }));
  }
  if (!road.draft.transactionId) {
    const { transaction } = await api.createTransaction<{ transaction?: Transaction }>(
      session.access_token,
      withCurrentIds(request),
      attemptKey(owner, road.draft),
    );
    await road.goOn(updatePendingReceiptProgress(road.draft, { transactionId: idOf(transaction) }));
  }

  const { draft } = road;
  const { receipt } = await api.createReceipt<{ receipt: CloudReceipt }>(session.access_token, {
    transactionId: draft.transactionId,
    storagePath: draft.storagePath,
    merchant: request.title,
    detectedTotal: request.amount,
    purchasedAt: request.occurredAt,
    currencyCode: 'VND',
    confidence: draft.confidence,
    ocrProvider: draft.provider,
    reviewRequired: draft.reviewRequired,
    rawText: draft.rawText,
    imageSha256: image.sha256,
    lineItems: draft.lineItems,
  });
  rememberReceipt(owner, receipt);
  // While the photo is still here: the draft takes it along when it goes.
  await seedReceiptPhotoCache(owner, draft.storagePath!, draft.imageUri);
  await removePendingReceiptDraft(draft);
  return { receiptId: receipt.id, transactionId: draft.transactionId!, month: monthOf(draft, request) };
}

/** Wallet and category may have been made on this device, and have got their ids of the server since. */
const withCurrentIds = ({ accountId, categoryId, ...request }: TransactionCreateRequest) => ({
  ...request,
  accountId: currentId(accountId),
  categoryId: categoryId ? currentId(categoryId) : null,
});

/** Under one key the server makes one transaction, however often it is asked to. */
const attemptKey = (owner: string, draft: PendingReceiptDraft) =>
  `${owner}:${draft.transactionAttemptId || draft.id}`;

function idOf(transaction: Transaction | undefined): string {
  if (!transaction?.id) throw new Error('The server names no transaction');
  return transaction.id;
}

/**
 * Asks what became of a transaction whose answer was lost. Either it was made, and the draft knows it from now on; or it
 * never will be, and the draft can be changed again.
 */
export async function resolveReceiptAttempt(
  draft: PendingReceiptDraft,
  { session, api }: Pick<Account, 'session' | 'api'>,
): Promise<PendingReceiptDraft> {
  const attempt = await api.resolveTransactionAttempt<{ status: string; transaction?: Transaction }>(
    session.access_token,
    attemptKey(session.user.id, draft),
  );
  return attempt.status === 'abandoned'
    ? resetPendingReceiptAttempt(draft)
    : updatePendingReceiptProgress(draft, { transactionId: idOf(attempt.transaction) });
}

/** The same without an account, where the device itself knows what was made. */
export const resolveReceiptOnDevice = (
  draft: PendingReceiptDraft,
  transactions: Transaction[],
): Promise<PendingReceiptDraft> =>
  transactions.some(({ id }) => id === draft.id)
    ? updatePendingReceiptProgress(draft, { transactionId: draft.id })
    : resetPendingReceiptAttempt(draft);
