import { act, waitFor } from '@testing-library/react-native';
import type { ReactElement } from 'react';
import { emptyGuestFinance, type GuestFinance } from '@/src/ledger/guestFinance';
import type { AuthSession } from '@/src/session/useAuth';
import { type Containers, inContainers, Onlooker } from './openApp';
import { renderScreen } from './renderScreen';
import type { StandInServer } from './server/startFakeServer';
import { UsedBy } from './signedIn';

/**
 * A screen with all containers around it, so that it shows what one room does to another. Whoever uses it has these
 * records in an account on the server, or on the device when none is given. The test mocks the router, and `tandryApi`
 * where there is a server.
 */
export async function openRoom(room: ReactElement, records: Partial<GuestFinance>, server?: StandInServer) {
  let containers: Containers;
  const look = (now: Containers) => {
    containers = now;
  };
  const inside = inContainers(
    <>
      <Onlooker look={look} />
      {room}
    </>,
  );
  const account = server?.addAccount() ?? { id: '' };
  server?.fill(account, records);
  const who = server ? { session: server.signIn(account) as AuthSession } : { localMode: true };
  await renderScreen(<UsedBy {...who}>{inside}</UsedBy>);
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
