import { createRoot } from 'test-renderer';
import { AuthContext, type AuthContextValue, type AuthSession } from '@/src/session/useAuth';
import { ProviderTree } from '@/src/shell/ProviderTree';
import { useAccounts } from '@/src/sync/AccountsProvider';
import { useBills } from '@/src/sync/BillsProvider';
import { useBudgets } from '@/src/sync/BudgetsProvider';
import { useGuestFinance } from '@/src/sync/GuestFinanceProvider';
import { useProfile } from '@/src/sync/ProfileProvider';
import { useSubscriptions } from '@/src/sync/SubscriptionsProvider';
import { useSync } from '@/src/sync/SyncProvider';
import { useTransactions } from '@/src/sync/TransactionsProvider';

const useContainers = () => ({
  guest: useGuestFinance(),
  profile: useProfile(),
  accounts: useAccounts(),
  transactions: useTransactions(),
  budgets: useBudgets(),
  bills: useBills(),
  subscriptions: useSubscriptions(),
  sync: useSync(),
});

type Containers = ReturnType<typeof useContainers>;

function Onlooker({ look }: { look: (containers: Containers) => void }) {
  look(useContainers());
  return null;
}

export type OpenApp = Awaited<ReturnType<typeof openApp>>;

/**
 * The app's containers at work, without a screen: for a signed-in person, or in device-only mode. To reach a stand-in
 * server, import this file only once `appSettings` are in the environment.
 */
export async function openApp(session: AuthSession | null) {
  const auth = { session, localMode: session === null } as AuthContextValue;
  let now: Containers | null = null;
  let drawn = 0;
  const look = (containers: Containers) => {
    now = containers;
    drawn += 1;
  };

  // Nobody holds the app's hand: it draws when it likes to.
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: false });
  const root = createRoot();
  root.render(
    <AuthContext value={auth}>
      <ProviderTree>
        <Onlooker look={look} />
      </ProviderTree>
    </AuthContext>,
  );
  await until(() => now);
  return {
    /** What a screen would see now. */
    get now() {
      return now!;
    },
    /** How often a screen that looks at everything was drawn. */
    get drawn() {
      return drawn;
    },
    /** Ends the app as a reload does; what is on the device stays. */
    close: () => root.unmount(),
  };
}

/** Waits for something that comes about by itself. */
export async function until(holds: () => unknown, patienceMs = 5000): Promise<void> {
  const deadline = Date.now() + patienceMs;
  while (!holds()) {
    if (Date.now() > deadline) throw new Error(`Waited in vain: ${holds}`);
    await new Promise((resolve) => setTimeout(resolve, 2));
  }
}
