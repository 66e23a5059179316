import { createElement, type ReactElement, useLayoutEffect, useReducer } from 'react';
import { createRoot } from 'test-renderer';
import { AuthContext, type AuthContextValue, type AuthSession } from '@/src/session/useAuth';
import { AccountsProvider, useAccounts } from '@/src/sync/AccountsProvider';
import { BillsProvider, useBills } from '@/src/sync/BillsProvider';
import { BudgetsProvider, useBudgets } from '@/src/sync/BudgetsProvider';
import { GuestFinanceProvider, useGuestFinance } from '@/src/sync/GuestFinanceProvider';
import { ProfileProvider, useProfile } from '@/src/sync/ProfileProvider';
import { SubscriptionsProvider, useSubscriptions } from '@/src/sync/SubscriptionsProvider';
import { SyncProvider, useSync } from '@/src/sync/SyncProvider';
import { TransactionsProvider, useTransactions } from '@/src/sync/TransactionsProvider';
import { waitUntil } from './waitUntil';

const useProviderValues = () => ({
  guest: useGuestFinance(),
  profile: useProfile(),
  accounts: useAccounts(),
  transactions: useTransactions(),
  budgets: useBudgets(),
  bills: useBills(),
  subscriptions: useSubscriptions(),
  sync: useSync(),
});

/** As they stand in the app, the outermost first. */
const providers = [
  GuestFinanceProvider,
  ProfileProvider,
  AccountsProvider,
  TransactionsProvider,
  BudgetsProvider,
  BillsProvider,
  SubscriptionsProvider,
  SyncProvider,
];

/** What is inside finds everything around it that the app has there. */
export const withProviders = (inside: ReactElement): ReactElement =>
  providers.reduceRight((inner, Provider) => createElement(Provider, null, inner), inside);

export type ProviderValues = ReturnType<typeof useProviderValues>;

/** How often everything was drawn because somebody asked for it, and the way to ask. */
type Rounds = [count: number, next: () => void];

/** Sees what a screen would see, each time it is drawn. */
export function ProviderValuesObserver({
  look,
}: {
  look: (containers: ProviderValues, rounds: Rounds) => void;
}) {
  const containers = useProviderValues();
  const rounds = useReducer((count: number) => count + 1, 0);
  // A drawing that was overtaken half-way never reaches the screen.
  useLayoutEffect(() => look(containers, rounds));
  return null;
}

export type OpenApp = Awaited<ReturnType<typeof openApp>>;

/**
 * The app's containers at work, without a screen: for a signed-in person, or in device-only mode. To reach a stand-in
 * server, import this file only once `appSettings` are in the environment. `watch` sees what each drawing shows.
 */
export async function openApp(session: AuthSession | null, watch = (_shown: ProviderValues) => {}) {
  const auth = { session, localMode: session === null } as AuthContextValue;
  let now: ProviderValues | null = null;
  let drawn = 0;
  let rounds: Rounds = [0, () => {}];
  const look = (containers: ProviderValues, current: Rounds) => {
    now = containers;
    drawn += 1;
    rounds = current;
    watch(containers);
  };

  // Nobody holds the app's hand: it draws when it likes to.
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: false });
  const root = createRoot();
  root.render(
    <AuthContext value={auth}>{withProviders(<ProviderValuesObserver look={look} />)}</AuthContext>,
  );
  await waitUntil(() => now, 30_000);
  return {
    /** What a screen would see now. */
    get now() {
      return now!;
    },
    /** How often a screen that looks at everything was drawn. */
    get drawn() {
      return drawn;
    },
    /** Resolves once everything that has happened up to now is drawn: nobody sees it earlier, nor acts on it. */
    async allDrawn() {
      const [before, next] = rounds;
      next();
      await waitUntil(() => rounds[0] > before, 30_000);
    },
    /** Ends the app as a reload does; what is on the device stays. */
    close: () => root.unmount(),
  };
}
