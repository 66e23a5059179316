import { act, waitFor } from '@testing-library/react-native';
import type { ReactElement } from 'react';
import { emptyGuestFinance, type GuestFinance } from '@/src/ledger/guestFinance';
import type { AuthSession } from '@/src/session/useAuth';
import { type ProviderValues, ProviderValuesObserver, withProviders } from './openApp';
import { renderScreen } from './renderScreen';
import type { FakeServer } from './server/startFakeServer';
import { WithAuth } from './WithAuth';

/**
 * A screen with all containers around it, so that it shows what one room does to another. Whoever uses it has these
 * records in an account on the server, or on the device when none is given. The test mocks the router, and `tandryApi`
 * where there is a server.
 */
export async function openScreen(room: ReactElement, records: Partial<GuestFinance>, server?: FakeServer) {
  let containers: ProviderValues;
  const look = (now: ProviderValues) => {
    containers = now;
  };
  const inside = withProviders(
    <>
      <ProviderValuesObserver look={look} />
      {room}
    </>,
  );
  const account = server?.addAccount() ?? { id: '' };
  server?.fill(account, records);
  const who = server ? { session: server.signIn(account) as AuthSession } : { localMode: true };
  await renderScreen(<WithAuth {...who}>{inside}</WithAuth>);
  if (!server) {
    await waitFor(() => expect(containers.guest.loading).toBe(false));
    await act(() => containers.guest.replace({ ...emptyGuestFinance(), ...records }));
  }
  return {
    account,
    /** What the person can do in other rooms meanwhile. */
    get elsewhere() {
      return containers;
    },
  };
}
