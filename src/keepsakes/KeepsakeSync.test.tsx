import { act } from '@testing-library/react-native';
import { setForeground } from '@/testing/platform/device';
import { renderScreen } from '@/testing/renderScreen';
import { createSession, WithAuth } from '@/testing/WithAuth';
import { isRejectedKeepsake, synchronizeKeepsakes } from './cloudKeepsakes';
import { KeepsakeSync } from './KeepsakeSync';
import { listKeepsakes } from './keepsakeStore';
import { listUnconfirmedDeletions } from './unconfirmedDeletions';

jest.mock('@/src/sync/SyncProvider', () => ({ useSync: () => ({ realtimeConnection: 'disconnected' }) }));
jest.mock('./keepsakeStore', () => ({ listKeepsakes: jest.fn(async () => []) }));
jest.mock('./unconfirmedDeletions', () => ({ listUnconfirmedDeletions: jest.fn(async () => []) }));
jest.mock('./cloudKeepsakes', () => ({ isRejectedKeepsake: jest.fn(), synchronizeKeepsakes: jest.fn() }));

const advanceTime = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));

test('tries again to upload keepsakes that are not synced yet', async () => {
  jest.useFakeTimers();
  const synchronize = jest.mocked(synchronizeKeepsakes);
  synchronize.mockRejectedValue(new Error('No connection'));
  jest.mocked(listUnconfirmedDeletions).mockResolvedValue(['vase']);
  await renderScreen(
    <WithAuth session={createSession('lan')}>
      <KeepsakeSync />
    </WithAuth>,
  );
  await advanceTime(60_000);
  // The deleted keepsake may still exist on the server, so the app tries once to delete it.
  expect(synchronize).toHaveBeenCalledTimes(1);

  jest.mocked(listKeepsakes).mockResolvedValue([{ id: 'ring' } as never]);
  await advanceTime(60_000);
  expect(synchronize).toHaveBeenCalledTimes(3);
  jest.mocked(isRejectedKeepsake).mockReturnValue(true);
  setForeground(false);
  setForeground(true);
  await advanceTime(60_000);
  expect(synchronize).toHaveBeenCalledTimes(3);
});
