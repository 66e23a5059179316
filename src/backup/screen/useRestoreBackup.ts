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
    const file = await chooseBackupFile(password, isMounted);
    if (!file) return null;
    if (!session || !tandryApi) {
      return prepareDeviceRestore(file, password, data, (finance, otherValues) =>
        replace(finance, { overwriteUnreadable: true, otherValues }),
      );
    }
    await sendAllPendingChanges(flush, session);
    return prepareAccountRestore(file, password, tandryApi, session);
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
    // In device-only mode, the lists already show the restored data.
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
      const result = await restoreRunner.current({
        isCurrent: isMounted,
        async restore() {
          if (session) await sendAllPendingChanges(flush, session);
          await prepared.restore();
        },
        refresh: refreshAfterRestore,
      });
      if (result === 'restored') {
        router.dismissTo(routes.home);
        return 'left';
      }
      if (result === 'refresh-failed') {
        setIsReloadOnly(true);
        setStatus('refreshFailed');
      }
      if (result === 'disk-full') setStatus('diskFull');
      if (result === 'unconfirmed') {
        setPrepared(null);
        setStatus('unconfirmed');
        // The status message asks the user to check the lists, so they are reloaded.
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
  const providers = [
    useProfile(),
    useAccounts(),
    useTransactions(),
    useBudgets(),
    useBills(),
    useSubscriptions(),
  ];
  return () => refreshRestoredProviders(providers.map(({ refresh }) => refresh));
}
