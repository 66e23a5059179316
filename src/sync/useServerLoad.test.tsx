import { act, renderHook, waitFor } from '@testing-library/react-native';
import { aSession, lan, UsedBy } from '@/testing/signedIn';
import { GuestFinanceProvider } from './GuestFinanceProvider';
import { useServerLoad } from './useServerLoad';

jest.mock('@/src/session/tandryApi', () => ({ tandryApi: {} }));

const session = aSession(lan);
const rules = { loadFailed: 'Không tải được.' };
const offline = Object.assign(new Error('No connection'), { status: 0 });

/** Asks for a list three times, and has the answers come in this order: "2 fails" is that to the second question. */
async function answerIn(...order: string[]) {
  const questions: { comes(): void; fails(): void }[] = [];
  const load = () =>
    new Promise<void>((resolve, reject) => {
      questions.push({ comes: resolve, fails: () => reject(offline) });
    });
  const { result } = await renderHook(() => useServerLoad(rules, load), {
    wrapper: ({ children }) => (
      <UsedBy session={session}>
        <GuestFinanceProvider>{children}</GuestFinanceProvider>
      </UsedBy>
    ),
  });
  await waitFor(() => expect(questions).toHaveLength(1));
  const ends: (Promise<void> | undefined)[] = [undefined];
  while (ends.length < 3) {
    await act(async () => {
      ends.push(result.current.refresh());
    });
  }
  for (const happening of order) {
    const [question, how] = happening.split(' ') as [string, 'comes' | 'fails'];
    await act(async () => {
      questions[Number(question) - 1]![how]();
      await ends[Number(question) - 1];
    });
  }
  const { loading, error } = result.current;
  return loading ? 'loading' : (error ?? 'loaded');
}

// Whoever compares a wallet with its statement must know whether what was just booked can be on the list.
test.each([
  [['3 fails', '2 comes'], 'Không tải được.'],
  [['3 comes', '2 fails'], 'loaded'],
  [['1 comes', '2 fails'], 'loading'],
  [['2 fails', '1 comes'], 'loading'],
  [['2 fails', '3 comes'], 'loaded'],
])('an answer tells only of its own time: %s', async (order, outcome) => {
  expect(await answerIn(...order)).toBe(outcome);
});
