import { useCallback, useMemo, useState } from 'react';
import { useSingleAction } from '@/src/design/useSingleAction';
import { whyNotSaved } from '@/src/i18n/whyNotSaved';
import { isAmount } from '@/src/ledger/money';
import type { Transaction } from '@/src/ledger/records';
import type { TransactionUpdateRequest } from '@/src/ledger/writeRequests';
import type { CloudReceipt, ReceiptUpdateRequest } from '@/src/receipts/library/cloudReceipt';
import { correctReceipt } from '@/src/receipts/library/correctReceipt';
import { tandryApi } from '@/src/session/tandryApi';
import { useAuth } from '@/src/session/useAuth';
import { useCurrentId } from '@/src/sync/queue/currentId';
import { isOfflineQueuedError } from '@/src/sync/queue/offlineQueuedError';
import { useTransactions } from '@/src/sync/TransactionsProvider';
import { amountOutOfRange } from '../entry/entryRules';
import { updateFailed } from '../whyNotWritten';
import { buildTransactionEditRequest } from './editRequest';
import {
  type EditableReceiptLine,
  editableReceiptLines,
  parseReceiptLines,
  receiptLinesChanged,
} from './receiptLines';
import type { TransactionReceipt } from './useTransactionReceipt';

/** What the person has changed. All else follows the transaction, also when another device changes it meanwhile. */
interface Changes {
  title?: string;
  amount?: string;
  note?: string;
  categoryId?: string;
  items?: {
    lines: EditableReceiptLine[];
    /** The receipt that they saw then: the server refuses to let them write over a later one. */
    seen: CloudReceipt;
  };
}

export type LinesEdit = (lines: EditableReceiptLine[]) => EditableReceiptLine[];

export type TransactionEdit = ReturnType<typeof useTransactionEdit>;

export function useTransactionEdit(transaction: Transaction, { stored, learn }: TransactionReceipt) {
  const { session } = useAuth();
  const { update } = useTransactions();
  const [changes, setChanges] = useState<Changes | null>(null);
  const [message, setMessage] = useState<string | null>(null);
  const { busy, run } = useSingleAction();

  const storedLines = useMemo(
    () => (stored?.lineItems ? editableReceiptLines(stored.lineItems) : null),
    [stored?.lineItems],
  );
  const chosenCategory = useCurrentId(changes?.categoryId ?? '');
  const form = {
    title: changes?.title ?? transaction.title,
    amount: changes?.amount ?? String(transaction.amount),
    note: changes?.note ?? transaction.note,
    categoryId: chosenCategory || transaction.categoryId,
  };

  const change = (patch: Changes) => setChanges((before) => ({ ...before, ...patch }));
  /** Stays the same while somebody types: a hundred items are not drawn anew for each letter. */
  const changeLines = useCallback(
    (edit: LinesEdit) =>
      setChanges((before) => {
        const seen = before?.items?.seen ?? stored;
        if (!seen) return before;
        const lines = before?.items?.lines ?? editableReceiptLines(seen.lineItems ?? []);
        return { ...before, items: { lines: edit(lines), seen } };
      }),
    [stored],
  );
  const finish = () => {
    setChanges(null);
    setMessage(null);
  };

  /** The entry waits for a connection. A receipt can't: its items stay in the form. */
  const finishQueued = (receipt: ReceiptChange | null) => {
    if (!receipt) return finish();
    setChanges({ items: changes?.items });
    setMessage(
      'Giao dịch sẽ được cập nhật khi có mạng. Các món của hóa đơn thì chưa được lưu: hãy lưu lại khi đó.',
    );
  };

  /** What has to be sent, or why nothing can be. */
  const prepare = (): { request: TransactionUpdateRequest; receipt: ReceiptChange | null } | string => {
    if (!form.title.trim()) return 'Hãy nhập nội dung giao dịch.';
    let request: TransactionUpdateRequest;
    try {
      request = buildTransactionEditRequest({ ...form, expectedVersion: transaction.version });
    } catch {
      return 'Số tiền phải là số nguyên lớn hơn 0.';
    }
    if (!isAmount(request.amount)) return amountOutOfRange;
    const { lines, seen } = changes?.items ?? {};
    if (!lines || !seen || !receiptLinesChanged(editableReceiptLines(seen.lineItems ?? []), lines)) {
      return { request, receipt: null };
    }
    const parsed = parseReceiptLines(lines);
    return 'message' in parsed ? parsed.message : { request, receipt: correct(seen, parsed.lines) };
  };

  const send = async ({ request, receipt }: Exclude<ReturnType<typeof prepare>, string>) => {
    await update(transaction.id, request);
    if (!receipt || !session || !tandryApi) return;
    const { id, ...body } = receipt;
    learn(await correctReceipt(tandryApi, session.access_token, id, body));
  };

  const save = () =>
    run('save', async () => {
      const prepared = prepare();
      if (typeof prepared === 'string') {
        setMessage(prepared);
        return;
      }
      setMessage(null);
      try {
        await send(prepared);
        finish();
      } catch (error) {
        if (isOfflineQueuedError(error)) finishQueued(prepared.receipt);
        else setMessage(whyNotSaved(error, updateFailed));
      }
    });

  return {
    editing: changes !== null,
    busy: busy !== null,
    message,
    form,
    change,
    /** The items of the receipt; null while they are not known. */
    lines: changes?.items?.lines ?? storedLines,
    changeLines,
    start: () => change({}),
    cancel: finish,
    save,
  };
}

type ReceiptChange = { id: string } & ReceiptUpdateRequest;

/** New items for a receipt that stays as it is otherwise. */
const correct = (
  { id, version, merchant, detectedTotal, purchasedAt }: CloudReceipt,
  lineItems: ReceiptUpdateRequest['lineItems'],
): ReceiptChange => ({
  ...{ id, expectedVersion: version, merchant, detectedTotal, purchasedAt },
  reviewRequired: false,
  lineItems,
});
