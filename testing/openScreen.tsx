import { act, waitFor } from '@testing-library/react-native';
import type { ReactElement } from 'react';
import { emptyGuestFinance, type GuestFinance } from '@/src/ledger/guestFinance';
import type { AuthSession } from '@/src/session/useAuth';
import { ProviderObserver, type ProviderValues, withProviders } from './openApp';
import { renderScreen } from './renderScreen';
import type { FakeServer } from './server/startFakeServer';
import { WithAuth } from './WithAuth';

/**
 * Renders a screen inside all providers of the app. `records` are stored in a new account on the server, or on the
 * device if there is no server. The test has to mock the router and, if there is a server, `tandryApi`.
 */
export async function openScreen(screen: ReactElement, records: Partial<GuestFinance>, server?: FakeServer) {
  let providers: ProviderValues;
  const onRender = (values: ProviderValues) => {
    providers = values;
  };
  const content = withProviders(
    <>
      <ProviderObserver onRender={onRender} />
      {screen}
    </>,
  );
  const account = server?.addAccount() ?? { id: '' };
  server?.fill(account, records);
  const auth = server ? { session: server.signIn(account) as AuthSession } : { localMode: true };
  await renderScreen(<WithAuth {...auth}>{content}</WithAuth>);
  if (!server) {
    await waitFor(() => expect(providers.guest.loading).toBe(false));
    await act(() => providers.guest.replace({ ...emptyGuestFinance(), ...records }));
  }
  return {
    account,
    /** The current values of the providers, for changes that the user makes on other screens. */
    get providers() {
      return providers;
    },
  };
}
