import { act, waitFor } from '@testing-library/react-native';
import type { ReactElement } from 'react';
import { emptyGuestFinance, type GuestFinance } from '@/src/ledger/guestFinance';
import type { AuthSession } from '@/src/session/useAuth';
import { ProviderObserver, type ProviderValues, withProviders } from './openApp';
import { renderScreen } from './renderScreen';
import type { FakeServer } from './server/startFakeServer';
import { WithAuth } from './WithAuth';

/**
 * Renders a screen of the app with the given records. Without a server, the app is in device-only mode. Tests must mock
 * the router, and also `tandryApi` if they pass a server.
 */
export async function openScreen(screen: ReactElement, records: Partial<GuestFinance>, server?: FakeServer) {
  let providers: ProviderValues;
  const onRender = (values: ProviderValues) => {
    providers = values;
  };
  const screenWithProviders = withProviders(
    <>
      <ProviderObserver onRender={onRender} />
      {screen}
    </>,
  );
  const account = server?.addAccount() ?? { id: '' };
  server?.fill(account, records);
  const auth = server ? { session: server.signIn(account) as AuthSession } : { localMode: true };
  await renderScreen(<WithAuth {...auth}>{screenWithProviders}</WithAuth>);
  if (!server) {
    await waitFor(() => expect(providers.guest.loading).toBe(false));
    await act(() => providers.guest.replace({ ...emptyGuestFinance(), ...records }));
  }
  return {
    account,
    /** The latest values of all providers. Tests can use them to change records. */
    get providers() {
      return providers;
    },
  };
}
