import { useRef, useState } from 'react';
import { useAppTheme } from '@/src/design/appearance';
import { ConfirmDialog } from '@/src/design/dialogs';
import { formatMoney } from '@/src/i18n/format';
import type { Transaction } from '@/src/ledger/records';
import { isOfflineQueuedError } from '@/src/sync/queue/offlineQueuedError';
import { useTransactions } from '@/src/sync/TransactionsProvider';
import { useFigmaCopy, useTransactionCopy } from '../transactionCopy';

interface ArchiveDialogProps {
  transaction: Transaction;
  currency: string;
  onClose: () => void;
}

export function ArchiveDialog({ transaction, currency, onClose }: ArchiveDialogProps) {
  const { language } = useAppTheme();
  const copy = useFigmaCopy();
  const { tx } = useTransactionCopy();
  const { archive } = useTransactions();
  const [busy, setBusy] = useState(false);
  const [failed, setFailed] = useState(false);
  /** A second tap comes before the first one is drawn. */
  const running = useRef(false);

  const confirm = async () => {
    if (running.current) return;
    running.current = true;
    setBusy(true);
    try {
      await archive(transaction.id, transaction.version);
      onClose();
    } catch (error) {
      if (isOfflineQueuedError(error)) onClose();
      else setFailed(true);
    }
    running.current = false;
    setBusy(false);
  };

  return (
    <ConfirmDialog
      visible
      title={copy('archiveTitle')}
      body={
        failed
          ? tx('Không xóa được. Dữ liệu có thể đã đổi trên thiết bị khác.')
          : copy('archiveBody', { amount: formatMoney(transaction.amount, language, currency) })
      }
      failed={failed}
      busy={busy}
      cancelLabel={copy('later')}
      confirmLabel={copy('archiveConfirm')}
      onCancel={onClose}
      onConfirm={confirm}
    />
  );
}
