import { act, renderHook } from '@testing-library/react-native';
import { useCodeCheck } from './useCodeCheck';
import type { SentCode } from './useSentCode';

test.each([
  ['the field still contains a part of the old code', ['1234'], ''],
  ['the user has already entered a part of the new code', ['65'], '65'],
  ['the new code starts like the old one', ['', '12'], '12'],
])(
  'after a new code is sent, removes only the digits of the last code (%s)',
  async (_, typed, expectedCode) => {
    const sentAt = Date.now();
    const sent = { delivery: 'failed', sentAt, autoCode: null, resend: async () => true };
    const { result, rerender } = await renderHook((now: typeof sent) => useCodeCheck(now as SentCode), {
      initialProps: sent,
    });
    await act(() => result.current.changeCode('123456'));
    await act(() => result.current.resend());
    for (const digits of typed) await act(() => result.current.changeCode(digits));
    await rerender({ ...sent, sentAt: sentAt + 1 });
    expect(result.current.state.code).toBe(expectedCode);
  },
);
