import { useRouter } from 'expo-router';
import { useRef, useState } from 'react';
import { routes } from '@/src/design/routes';
import { useIsMounted } from '@/src/design/useIsMounted';
import { useSingleAction } from '@/src/design/useSingleAction';
import { tellCloudKeepsakesChanged } from '@/src/keepsakes/cloudKeepsakes';
import { tandryApi } from '@/src/session/tandryApi';
import { useAuth } from '@/src/session/useAuth';
import { useAccounts } from '@/src/sync/AccountsProvider';
import { useBills } from '@/src/sync/BillsProvider';
import { useBudgets } from '@/src/sync/BudgetsProvider';
import { useGuestFinance } from '@/src/sync/GuestFinanceProvider';
import { useProfile } from '@/src/sync/ProfileProvider';
import { useSubscriptions } from '@/src/sync/SubscriptionsProvider';
import { useSync } from '@/src/sync/SyncProvider';
import { useTransactions } from '@/src/sync/TransactionsProvider';
import { putPaymentsRight } from '../account/restorePaymentDetails';
import { backupValidationMessage, chooseFile } from './chooseBackupFile';
import { type PreparedRestore, prepareAccountRestore, prepareDeviceRestore } from './prepareRestore';
import { createRestoreRunner, refreshRestoredProviders } from './restoreRunner';
import { sendWaitingChanges } from './sendAllPendingChanges';

export const restoreWord = 'RESTORE';

/** From a chosen file, through the person's word, to the restored data. `status` is a key of the texts. */
export function useRestoring() {
  const { session, localMode } = useAuth();
  const { data, replace } = useGuestFinance();
  const { flush } = useSync();
  const refreshLists = useListRefresh();
  const router = useRouter();
  const isOpen = useIsMounted();
  const { busy, run } = useSingleAction<'choose' | 'restore'>();
  const runner = useRef(createRestoreRunner());
  const [password, setPassword] = useState('');
  const [confirmation, setConfirmation] = useState('');
  const [prepared, setPrepared] = useState<PreparedRestore | null>(null);
  const [onlyReload, setOnlyReload] = useState(false);
  const [status, setStatus] = useState<string | null>(null);

  const prepare = async (): Promise<PreparedRestore | null> => {
    const file = await chooseFile(password, isOpen);
    if (!file) return null;
    if (!session || !tandryApi) {
      return prepareDeviceRestore(file, password, data, (finance, otherValues) =>
        replace(finance, { overwriteUnreadable: true, otherValues }),
      );
    }
    await sendWaitingChanges(flush, session);
    return prepareAccountRestore(file, password, tandryApi, session);
  };

  const choose = () =>
    run('choose', async () => {
      if (!localMode && !(session && tandryApi)) {
        setStatus('loginRequired');
        return;
      }
      runner.current = createRestoreRunner();
      setOnlyReload(false);
      setStatus(null);
      setPrepared(null);
      setConfirmation('');
      try {
        const ready = await prepare();
        setPrepared(ready);
        setStatus(ready && 'valid');
      } catch (failure) {
        setStatus(backupValidationMessage(failure));
      }
    });

  const refresh = async () => {
    // Without an account, the lists are read from the very document that was replaced.
    if (!session || !tandryApi) return;
    tellCloudKeepsakesChanged(session.user.id);
    await putPaymentsRight(tandryApi, session);
    await refreshLists();
  };

  const restore = () =>
    run('restore', async () => {
      if (!onlyReload && confirmation !== restoreWord) {
        setStatus('confirmationRequired');
        return;
      }
      if (!prepared) return;
      setStatus(null);
      const outcome = await runner.current({
        isCurrent: isOpen,
        async restore() {
          if (session) await sendWaitingChanges(flush, session);
          await prepared.restore();
        },
        refresh,
      });
      if (outcome === 'restored') {
        router.dismissTo(routes.home);
        return 'left';
      }
      if (outcome === 'refresh-failed') {
        setOnlyReload(true);
        setStatus('refreshFailed');
      }
      if (outcome === 'disk-full') setStatus('diskFull');
      if (outcome === 'unconfirmed') {
        setPrepared(null);
        setStatus('unconfirmed');
        // The person is told to look at their data: it must not be that of before.
        refresh().catch(() => {});
      }
    });

  return {
    busy,
    password,
    setPassword,
    confirmation,
    setConfirmation,
    prepared,
    onlyReload,
    status,
    choose,
    restore,
  };
}

export type Restoring = ReturnType<typeof useRestoring>;

function useListRefresh(): () => Promise<void> {
  const lists = [
    useProfile(),
    useAccounts(),
    useTransactions(),
    useBudgets(),
    useBills(),
    useSubscriptions(),
  ];
  return () => refreshRestoredProviders(lists.map(({ refresh }) => refresh));
}
