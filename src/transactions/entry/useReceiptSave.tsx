import { useRouter } from 'expo-router';
import { type ReactNode, useEffect, useState } from 'react';
import { routes } from '@/src/design/routes';
import { useIsOpen } from '@/src/design/useIsOpen';
import { whyNotSaved } from '@/src/i18n/whyNotSaved';
import type { TransactionCreateRequest } from '@/src/ledger/writeRequests';
import { captureJournal } from '@/src/receipts/drafts/captureJournal';
import type { PendingReceiptDraft } from '@/src/receipts/drafts/pendingDraft';
import { removePendingReceiptDraft } from '@/src/receipts/drafts/pendingDrafts';
import { finishReceiptFlow } from '@/src/receipts/finishReceiptFlow';
import { tandryApi } from '@/src/session/tandryApi';
import { useAuth } from '@/src/session/useAuth';
import { useSync } from '@/src/sync/SyncProvider';
import { useTransactions } from '@/src/sync/TransactionsProvider';
import { DuplicateReceiptSheet } from '../receiptSave/DuplicateReceiptSheet';
import {
  completeDuplicateCapture,
  type DuplicateChoice,
  type StoredDuplicate,
} from '../receiptSave/duplicates';
import {
  resolveReceiptAttempt,
  resolveReceiptOnDevice,
  type SavedReceipt,
  saveReceiptInAccount,
  saveReceiptOnDevice,
} from '../receiptSave/saveReceipt';
import type { TransactionNotice } from '../transactionCopy';

interface ReceiptSaveProps {
  /** The draft as the latest step left it. */
  draft: PendingReceiptDraft | null;
  /** To be called after each step that was written down. */
  onDraft: (draft: PendingReceiptDraft) => void;
  captureDraftId: string | undefined;
}

/** How a save ended. Nothing at all when the person broke it off. */
export interface SaveEnd {
  /** What the person must read now. */
  notice?: TransactionNotice;
  /** Another screen has taken over. */
  left?: boolean;
}

interface ReceiptSave {
  save(request: TransactionCreateRequest): Promise<SaveEnd>;
  /** Asks what became of an earlier attempt. */
  checkAttempt(): Promise<SaveEnd>;
  /** The question whether the receipt was saved before, while it is open. */
  duplicateSheet: ReactNode;
}

/** The question whether a receipt was saved before. */
interface Question extends StoredDuplicate {
  answer(choice: DuplicateChoice): void;
}

const onDevice = 'Chưa hoàn tất lưu ảnh hóa đơn. Bản nháp vẫn trên thiết bị; hãy thử lại.';
const inAccount =
  'Chưa hoàn tất lưu hóa đơn. Bản nháp vẫn an toàn trên thiết bị; hãy kết nối mạng và thử lại.';

/** The road from a receipt draft to a transaction with its receipt, as the form walks it. */
export function useReceiptSave({ draft, onDraft, captureDraftId }: ReceiptSaveProps): ReceiptSave {
  const { session, localMode } = useAuth();
  const { transactions, create, refresh } = useTransactions();
  const { pendingCount, flush } = useSync();
  const router = useRouter();
  const [question, setQuestion] = useState<Question | null>(null);
  // Nobody can answer any more once the form is gone.
  useEffect(() => () => question?.answer('cancel'), [question]);
  const isOpen = useIsOpen();

  const ask = (duplicate: StoredDuplicate) =>
    new Promise<DuplicateChoice>((resolve) => {
      const answer = (choice: DuplicateChoice) => {
        setQuestion(null);
        resolve(choice);
      };
      if (isOpen()) setQuestion({ ...duplicate, answer });
      else resolve('cancel');
    });

  const openStored = async ({ id, exact }: StoredDuplicate, held: PendingReceiptDraft): Promise<SaveEnd> => {
    const owner = session?.user.id ?? '';
    const capture = { exact, owner, receiptOwner: held.userId, captureId: captureDraftId };
    try {
      await completeDuplicateCapture(capture, {
        complete: captureJournal.complete,
        remove: () => removePendingReceiptDraft(held),
      });
    } catch {
      return { notice: 'Chưa dọn được bản nháp. Hóa đơn đã lưu vẫn an toàn; hãy thử mở lại.' };
    }
    // It may come from an attempt of ours whose answer was lost.
    void refresh();
    router.dismissTo(routes.home);
    router.push(routes.receipt(id));
    return { left: true };
  };

  const save = async (request: TransactionCreateRequest): Promise<SaveEnd> => {
    if (!draft) return {};
    const saving = { draft, request, onDraft };
    try {
      const saved = await underWay(draft.id, async () => {
        if (localMode) return saveReceiptOnDevice(saving, { transactions, create });
        if (!session || !tandryApi) throw new Error('There is no account to save it in');
        // The wallet may be among what waits to be sent.
        if (pendingCount > 0) await flush().catch(() => {});
        return saveReceiptInAccount(saving, { session, api: tandryApi, ask });
      });
      if (!saved) return {};
      if ('exact' in saved) return openStored(saved, draft);

      if (captureDraftId) await captureJournal.complete(draft.userId, captureDraftId).catch(() => {});
      if (!localMode) void refresh({ entries: [saved.transactionId] });
      if (isOpen()) finishReceiptFlow(router, saved);
      return { left: true };
    } catch (error) {
      return { notice: whyNotSaved(error, localMode ? onDevice : inAccount) };
    }
  };

  const resolveAttempt = async () => {
    if (draft && localMode) return resolveReceiptOnDevice(draft, transactions);
    if (!draft || !session || !tandryApi) throw new Error('There is nobody to ask');
    return resolveReceiptAttempt(draft, { session, api: tandryApi });
  };

  const checkAttempt = async (): Promise<SaveEnd> => {
    try {
      const resolved = await resolveAttempt();
      onDraft(resolved);
      return {
        notice: resolved.transactionId
          ? 'Giao dịch đã được lưu. Nhấn thử lại để hoàn tất gắn ảnh hóa đơn, không tạo thêm giao dịch.'
          : 'Yêu cầu cũ đã được khóa an toàn. Bạn có thể sửa thông tin rồi lưu lại; ảnh hóa đơn được giữ nguyên.',
      };
    } catch {
      return {
        notice:
          'Chưa xác minh được yêu cầu cũ. Bản nháp vẫn được giữ nguyên; kết nối mạng rồi kiểm tra lại trước khi sửa.',
      };
    }
  };

  const fresh = {
    merchant: draft?.merchant ?? null,
    total: draft?.amount ?? null,
    purchasedAt: draft?.purchasedAt ?? null,
    imageUri: draft?.imageUri ?? null,
  };
  return {
    save,
    checkAttempt,
    duplicateSheet: (
      <DuplicateReceiptSheet
        visible={question !== null}
        exact={question?.exact ?? false}
        savedId={question?.id ?? null}
        owner={session?.user.id ?? null}
        token={session?.access_token ?? null}
        fresh={fresh}
        onChoose={(choice) => question?.answer(choice)}
      />
    ),
  };
}

type Saved = Awaited<ReturnType<typeof saveReceiptInAccount>>;
const running = new Map<string, Promise<Saved>>();

function underWay(draftId: string, save: () => Promise<Saved>): Promise<Saved> {
  const saving = save().finally(() => running.delete(draftId));
  running.set(draftId, saving);
  return saving;
}

/** What becomes of a draft that is being saved by a form which was left; null when it is not, or not saved in the end. */
export async function endOfSave(draftId: string): Promise<SavedReceipt | null> {
  const saved = await running.get(draftId)?.catch(() => null);
  return saved && 'transactionId' in saved ? saved : null;
}
