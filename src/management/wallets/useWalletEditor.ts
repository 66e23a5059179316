import { useNavigation, useRouter } from 'expo-router';
import { useState } from 'react';
import { routes } from '@/src/design/routes';
import { useSingleAction } from '@/src/design/useSingleAction';
import { getSaveErrorMessage } from '@/src/i18n/saveErrorMessage';
import { isCurrency } from '@/src/ledger/recordChecks';
import type { Account } from '@/src/ledger/records';
import { askUser } from '@/src/platform/questions';
import { useAccounts } from '@/src/sync/AccountsProvider';
import { isOfflineQueuedError } from '@/src/sync/queue/offlineQueuedError';
import { useManagementCopy } from '../managementCopy';

export type WalletEditorState = ReturnType<typeof useWalletEditor>;

/** The state and actions of the wallet form. */
export function useWalletEditor(wallet: Account) {
  const t = useManagementCopy();
  const router = useRouter();
  const { isFocused } = useNavigation();
  const { update, archive } = useAccounts();
  const { busy, run } = useSingleAction<'save' | 'ask' | 'archive'>();
  const [initialWallet] = useState(wallet);
  const [name, setName] = useState(initialWallet.name);
  const [kind, setKind] = useState(initialWallet.kind);
  const [currencyCode, setCurrencyCode] = useState(initialWallet.currencyCode);
  const [error, setError] = useState<string | null>(null);

  /** Does nothing if the user has already left this screen. */
  const navigateIfFocused = (navigate: () => void) => {
    if (!isFocused()) return null;
    navigate();
    return 'left';
  };
  const goHome = () => router.dismissTo(routes.home);

  const save = () =>
    run('save', async () => {
      const formError = !name.trim()
        ? 'Hãy nhập tên tài khoản.'
        : !isCurrency(currencyCode)
          ? 'Mã tiền tệ phải gồm 3 chữ cái, ví dụ VND.'
          : null;
      setError(formError);
      if (formError) return null;
      try {
        await update(initialWallet.id, {
          expectedVersion: initialWallet.version,
          name: name.trim(),
          kind,
          currencyCode,
        });
      } catch (failure) {
        if (isOfflineQueuedError(failure)) return navigateIfFocused(goHome);
        setError(
          getSaveErrorMessage(failure, 'Không lưu được. Dữ liệu có thể đã thay đổi, hãy tải lại và thử lại.'),
        );
        return null;
      }
      return navigateIfFocused(router.canGoBack() ? router.back : goHome);
    });

  const archiveWallet = async () => {
    let isConfirmed = false;
    await run('ask', async () => {
      const answer = await askUser({
        title: t('Lưu trữ tài khoản?'),
        message: t('Tài khoản sẽ không còn xuất hiện trong danh sách. Giao dịch lịch sử vẫn được giữ lại.'),
        answers: [
          { id: 'keep', label: t('Hủy'), role: 'cancel' },
          { id: 'archive', label: t('Lưu trữ'), role: 'destructive' },
        ],
      });
      isConfirmed = answer === 'archive';
    });
    if (!isConfirmed) return;
    await run('archive', async () => {
      setError(null);
      try {
        await archive(initialWallet.id, initialWallet.version);
      } catch (failure) {
        if (!isOfflineQueuedError(failure)) {
          setError(getSaveErrorMessage(failure, 'Không lưu trữ được. Hãy tải lại và thử lại.'));
          return null;
        }
      }
      return navigateIfFocused(goHome);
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
