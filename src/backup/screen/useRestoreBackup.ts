import { useRouter } from 'expo-router';
import { useRef, useState } from 'react';
import { routes } from '@/src/design/routes';
import { useIsMounted } from '@/src/design/useIsMounted';
import { useSingleAction } from '@/src/design/useSingleAction';
import { notifyCloudKeepsakesChanged } from '@/src/keepsakes/cloudKeepsakes';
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
import { restorePaymentDetails } from '../account/restorePaymentDetails';
import { backupValidationMessage, chooseBackupFile } from './chooseBackupFile';
import { type PreparedRestore, prepareAccountRestore, prepareDeviceRestore } from './prepareRestore';
import { createRestoreRunner, refreshRestoredProviders } from './restoreRunner';
import { sendAllPendingChanges } from './sendAllPendingChanges';

export const confirmationWord = 'RESTORE';

/** The state and actions for restoring a backup. `status` is a translation key. */
export function useRestoreBackup() {
  const { session, localMode } = useAuth();
  const { data, replace } = useGuestFinance();
  const { flush } = useSync();
  const refreshLists = useRefreshLists();
  const router = useRouter();
  const isMounted = useIsMounted();
  const { busy, run } = useSingleAction<'choose' | 'restore'>();
  const restoreRunner = useRef(createRestoreRunner());
  const [password, setPassword] = useState('');
  const [confirmation, setConfirmation] = useState('');
  const [prepared, setPrepared] = useState<PreparedRestore | null>(null);
  const [isReloadOnly, setIsReloadOnly] = useState(false);
  const [status, setStatus] = useState<string | null>(null);

  const prepareRestore = async (): Promise<PreparedRestore | null> => {
    const backupFile = await chooseBackupFile(password, isMounted);
    if (!backupFile) return null;
    if (!session || !tandryApi) {
      return prepareDeviceRestore(backupFile, password, data, (finance, otherCacheValues) =>
        replace(finance, { overwriteUnreadable: true, otherCacheValues }),
      );
    }
    await sendAllPendingChanges(flush, session);
    return prepareAccountRestore(backupFile, password, tandryApi, session);
  };

  const chooseFile = () =>
    run('choose', async () => {
      if (!localMode && !(session && tandryApi)) {
        setStatus('loginRequired');
        return;
      }
      restoreRunner.current = createRestoreRunner();
      setIsReloadOnly(false);
      setStatus(null);
      setPrepared(null);
      setConfirmation('');
      try {
        const preparedRestore = await prepareRestore();
        setPrepared(preparedRestore);
        setStatus(preparedRestore && 'valid');
      } catch (error) {
        setStatus(backupValidationMessage(error));
      }
    });

  const refreshAfterRestore = async () => {
    // Without an account, the lists already show the restored data.
    if (!session || !tandryApi) return;
    notifyCloudKeepsakesChanged(session.user.id);
    await restorePaymentDetails(tandryApi, session);
    await refreshLists();
  };

  const restore = () =>
    run('restore', async () => {
      if (!isReloadOnly && confirmation !== confirmationWord) {
        setStatus('confirmationRequired');
        return;
      }
      if (!prepared) return;
      setStatus(null);
      const restoreResult = await restoreRunner.current({
        isCurrent: isMounted,
        async restore() {
          if (session) await sendAllPendingChanges(flush, session);
          await prepared.restore();
        },
        refresh: refreshAfterRestore,
      });
      if (restoreResult === 'restored') {
        router.dismissTo(routes.home);
        return 'left';
      }
      if (restoreResult === 'refresh-failed') {
        setIsReloadOnly(true);
        setStatus('refreshFailed');
      }
      if (restoreResult === 'disk-full') setStatus('diskFull');
      if (restoreResult === 'unconfirmed') {
        setPrepared(null);
        setStatus('unconfirmed');
        // Reloads the lists, because the restore may have succeeded.
        refreshAfterRestore().catch(() => {});
      }
    });

  return {
    busy,
    password,
    setPassword,
    confirmation,
    setConfirmation,
    prepared,
    isReloadOnly,
    status,
    chooseFile,
    restore,
  };
}

export type RestoreState = ReturnType<typeof useRestoreBackup>;

function useRefreshLists(): () => Promise<void> {
  const providersToRefresh = [
    useProfile(),
    useAccounts(),
    useTransactions(),
    useBudgets(),
    useBills(),
    useSubscriptions(),
  ];
  return () => refreshRestoredProviders(providersToRefresh.map(({ refresh }) => refresh));
}
