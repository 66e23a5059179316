import { useNavigation, useRouter } from 'expo-router';
import { useState } from 'react';
import { routes } from '@/src/design/routes';
import { useSingleAction } from '@/src/design/useSingleAction';
import { saveErrorMessage } from '@/src/i18n/saveErrorMessage';
import { isCurrency } from '@/src/ledger/recordChecks';
import type { Account } from '@/src/ledger/records';
import { ask } from '@/src/platform/questions';
import { useAccounts } from '@/src/sync/AccountsProvider';
import { isOfflineQueuedError } from '@/src/sync/queue/offlineQueuedError';
import { useManagementCopy } from '../managementCopy';

export type WalletEditing = ReturnType<typeof useWalletEditor>;

/**
 * What is being changed about a wallet. It all starts from the wallet as it was when the screen opened: when somebody
 * changes it elsewhere meanwhile, saving is refused rather than undo that.
 */
export function useWalletEditor(account: Account) {
  const t = useManagementCopy();
  const router = useRouter();
  const { isFocused } = useNavigation();
  const { update, archive } = useAccounts();
  const { busy, run } = useSingleAction<'save' | 'ask' | 'archive'>();
  const [opened] = useState(account);
  const [name, setName] = useState(opened.name);
  const [kind, setKind] = useState(opened.kind);
  const [currencyCode, setCurrencyCode] = useState(opened.currencyCode);
  const [error, setError] = useState<string | null>(null);

  /** Whoever has gone on to a transfer meanwhile is not called back from it. */
  const leave = (go: () => void) => {
    if (!isFocused()) return null;
    go();
    return 'left';
  };
  const goHome = () => router.dismissTo(routes.home);

  const save = () =>
    run('save', async () => {
      const issue = !name.trim()
        ? 'Hãy nhập tên tài khoản.'
        : !isCurrency(currencyCode)
          ? 'Mã tiền tệ phải gồm 3 chữ cái, ví dụ VND.'
          : null;
      setError(issue);
      if (issue) return null;
      try {
        await update(opened.id, { expectedVersion: opened.version, name: name.trim(), kind, currencyCode });
      } catch (failure) {
        if (isOfflineQueuedError(failure)) return leave(goHome);
        setError(
          saveErrorMessage(failure, 'Không lưu được. Dữ liệu có thể đã thay đổi, hãy tải lại và thử lại.'),
        );
        return null;
      }
      return leave(router.canGoBack() ? router.back : goHome);
    });

  const archiveWallet = async () => {
    let sure = false;
    await run('ask', async () => {
      const answer = await ask({
        title: t('Lưu trữ tài khoản?'),
        message: t('Tài khoản sẽ không còn xuất hiện trong danh sách. Giao dịch lịch sử vẫn được giữ lại.'),
        answers: [
          { id: 'keep', label: t('Hủy'), role: 'cancel' },
          { id: 'archive', label: t('Lưu trữ'), role: 'destructive' },
        ],
      });
      sure = answer === 'archive';
    });
    if (!sure) return;
    await run('archive', async () => {
      setError(null);
      try {
        await archive(opened.id, opened.version);
      } catch (failure) {
        if (!isOfflineQueuedError(failure)) {
          setError(saveErrorMessage(failure, 'Không lưu trữ được. Hãy tải lại và thử lại.'));
          return null;
        }
      }
      return leave(goHome);
    });
  };

  return {
    name,
    setName,
    kind,
    setKind,
    currencyCode,
    setCurrencyCode,
    error,
    busy,
    save,
    archiveWallet,
  };
}
