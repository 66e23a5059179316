import { act, renderHook } from '@testing-library/react-native';
import { useCodeCheck } from './useCodeCheck';
import type { SentCode } from './useSentCode';

test.each([
  ['what is left of the old code goes', ['1234'], ''],
  ['digits of the new one stay', ['65'], '65'],
  ['they do where both begin alike', ['', '12'], '12'],
])('%s as soon as a new code is out', async (_, typed, left) => {
  const sentAt = Date.now();
  const sent = { delivery: 'failed', sentAt, autoCode: null, sendAgain: async () => true };
  const { result, rerender } = await renderHook((now: typeof sent) => useCodeCheck(now as SentCode), {
    initialProps: sent,
  });
  await act(() => result.current.type('123456'));
  await act(() => result.current.resend());
  for (const digits of typed) await act(() => result.current.type(digits));
  await rerender({ ...sent, sentAt: sentAt + 1 });
  expect(result.current.state.code).toBe(left);
});
