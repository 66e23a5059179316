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

/** All React context providers of the app, starting with the outermost. */
const providerComponents = [
  GuestFinanceProvider,
  ProfileProvider,
  AccountsProvider,
  TransactionsProvider,
  BudgetsProvider,
  BillsProvider,
  SubscriptionsProvider,
  SyncProvider,
];

/** Renders an element inside all providers of the app. */
export const withProviders = (content: ReactElement): ReactElement =>
  providerComponents.reduceRight((inner, Provider) => createElement(Provider, null, inner), content);

export type ProviderValues = ReturnType<typeof useProviderValues>;

/** The number of forced renders, and a function that forces the next one. */
type ForcedRenders = [count: number, next: () => void];

/** Calls `onRender` with the values of all providers after each render. */
export function ProviderObserver({
  onRender,
}: {
  onRender: (values: ProviderValues, forcedRenders: ForcedRenders) => void;
}) {
  const values = useProviderValues();
  const forcedRenders = useReducer((count: number) => count + 1, 0);
  // Reports only finished renders, because React may discard the others.
  useLayoutEffect(() => onRender(values, forcedRenders));
  return null;
}

export type OpenApp = Awaited<ReturnType<typeof openApp>>;

/**
 * Runs the app without a screen. If `session` is null, it runs in device-only mode. To use a fake server, set its
 * `appEnvironment` variables before importing this file.
 */
export async function openApp(session: AuthSession | null, onValues = (_values: ProviderValues) => {}) {
  const auth = { session, localMode: session === null } as AuthContextValue;
  let latestValues: ProviderValues | null = null;
  let renderCount = 0;
  let forcedRenders: ForcedRenders = [0, () => {}];
  const onRender = (values: ProviderValues, current: ForcedRenders) => {
    latestValues = values;
    renderCount += 1;
    forcedRenders = current;
    onValues(values);
  };

  // Lets React decide when to render, as in the app.
  Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: false });
  const root = createRoot();
  root.render(
    <AuthContext value={auth}>{withProviders(<ProviderObserver onRender={onRender} />)}</AuthContext>,
  );
  await waitUntil(() => latestValues, 30_000);
  return {
    /** The latest values of all providers. */
    get providers() {
      return latestValues!;
    },
    /** How often the app was rendered. */
    get renderCount() {
      return renderCount;
    },
    /** Waits until all earlier changes are rendered. */
    async waitForRender() {
      const [before, renderAgain] = forcedRenders;
      renderAgain();
      await waitUntil(() => forcedRenders[0] > before, 30_000);
    },
    /** Closes the app. Stored data is kept. */
    close: () => root.unmount(),
  };
}
