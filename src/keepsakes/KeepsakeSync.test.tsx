import { act } from '@testing-library/react-native';
import { moveToForeground } from '@/testing/platform/device';
import { renderScreen } from '@/testing/renderScreen';
import { createSession, WithAuth } from '@/testing/WithAuth';
import { isRefusedKeepsake, synchronizeKeepsakes } from './cloudKeepsakes';
import { KeepsakeSync } from './KeepsakeSync';
import { listKeepsakes } from './keepsakeStore';
import { listDeletedUnconfirmed } from './unconfirmedDeletions';

jest.mock('@/src/sync/SyncProvider', () => ({ useSync: () => ({ realtimeConnection: 'disconnected' }) }));
jest.mock('./keepsakeStore', () => ({ listKeepsakes: jest.fn(async () => []) }));
jest.mock('./unconfirmedDeletions', () => ({ listDeletedUnconfirmed: jest.fn(async () => []) }));
jest.mock('./cloudKeepsakes', () => ({ isRefusedKeepsake: jest.fn(), synchronizeKeepsakes: jest.fn() }));

const wait = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));

test('where no feed comes through, what waits is tried again and again, but not what is refused', async () => {
  jest.useFakeTimers();
  const sent = jest.mocked(synchronizeKeepsakes);
  sent.mockRejectedValue(new Error('No connection'));
  jest.mocked(listDeletedUnconfirmed).mockResolvedValue(['vase']);
  await renderScreen(
    <WithAuth session={createSession('lan')}>
      <KeepsakeSync />
    </WithAuth>,
  );
  await wait(60_000);
  // For the deleted one, which the server may hold.
  expect(sent).toHaveBeenCalledTimes(1);

  jest.mocked(listKeepsakes).mockResolvedValue([{ id: 'ring' } as never]);
  await wait(60_000);
  expect(sent).toHaveBeenCalledTimes(3);
  jest.mocked(isRefusedKeepsake).mockReturnValue(true);
  moveToForeground(false);
  moveToForeground(true);
  await wait(60_000);
  expect(sent).toHaveBeenCalledTimes(3);
});
