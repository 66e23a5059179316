import { act, fireEvent, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import { ApiError } from '@/src/session/apiClient';
import type { AuthContextValue } from '@/src/session/useAuth';
import { moveToForeground } from '@/testing/platform/device';
import { failSecrets } from '@/testing/platform/secrets';
import { renderScreen } from '@/testing/renderScreen';
import { phone } from '@/testing/testPhone';
import { createSession, lanId, minhId, WithAuth } from '@/testing/WithAuth';
import { MobileAccessBoundary } from './MobileAccessBoundary';
import { cachedMobileAccessAllowed, mobileAccessAllowed } from './mobileAccess';

const mockAccess = jest.fn();
jest.mock('@/src/session/tandryApi', () => ({
  tandryApi: { accountAccess: (token: string) => mockAccess(token) },
}));

const welcome = { staff: false, mobileAllowed: true };
const offline = new ApiError('', 0);
const hour = 3_600_000;
const now = Date.parse('2026-03-02T05:00:00Z');
const passOf = (owner: string, checkedAt: number) => JSON.stringify({ owner, allowed: true, checkedAt });

const app = (auth: Partial<AuthContextValue>) => (
  <WithAuth {...auth}>
    <MobileAccessBoundary>
      <Text>Ví của tôi</Text>
    </MobileAccessBoundary>
  </WithAuth>
);
const content = () => screen.queryByText('Ví của tôi');
const kept = () => screen.queryByText('Ví của tôi', { includeHiddenElements: true });
const says = (text: string) => screen.getByText(text);

beforeEach(() => {
  jest.spyOn(Date, 'now').mockReturnValue(now);
  phone.secrets.clear();
  failSecrets(null);
  mockAccess.mockReset().mockResolvedValue(welcome);
});

test('only a clear yes of the server lets an account in, and it counts for a day', () => {
  expect([welcome, { staff: true, mobileAllowed: true }].map(mobileAccessAllowed)).toEqual([true, true]);
  const refusals = [null, '', {}, { mobileAllowed: true }, { staff: false, mobileAllowed: 'true' }];
  expect(refusals.some(mobileAccessAllowed)).toBe(false);

  const valid = (stored: object) =>
    cachedMobileAccessAllowed({ owner: lanId, allowed: true, ...stored }, lanId, now);
  expect([{ checkedAt: now }, { checkedAt: now - 24 * hour + 1 }].map(valid)).toEqual([true, true]);
  expect(
    [{ checkedAt: now + 1 }, { checkedAt: now - 24 * hour }, { checkedAt: now, owner: minhId }, {}].some(
      valid,
    ),
  ).toBe(false);
});

test('without a pass the app stays shut until the server answers', async () => {
  let answer = (_: object) => {};
  mockAccess.mockReturnValue(new Promise((resolve) => (answer = resolve)));
  await renderScreen(app({ session: createSession(lanId) }));
  says('Đang xác minh tài khoản');
  expect(kept()).toBeNull();
  await act(async () => answer(welcome));
  expect(content()).toBeTruthy();
  expect(JSON.parse(phone.secrets.get(`tandry_mobile_access_v1_${lanId}`)!)).toEqual({
    owner: lanId,
    allowed: true,
    checkedAt: now,
  });
});

test.each([
  [23, true],
  [25, false],
])('offline, %s hours after the last yes', async (hours, opens) => {
  phone.secrets.set(`tandry_mobile_access_v1_${lanId}`, passOf(lanId, now - hours * hour));
  mockAccess.mockRejectedValue(offline);
  await renderScreen(app({ session: createSession(lanId) }));
  expect(Boolean(content())).toBe(opens);
  if (opens) return;
  says('Chưa xác minh được quyền truy cập');
  mockAccess.mockResolvedValue(welcome);
  await fireEvent.press(says('Thử lại'));
  expect(content()).toBeTruthy();
});

test('a refused account is signed out and told why, even when the phone cannot forget its pass', async () => {
  phone.secrets.set(`tandry_mobile_access_v1_${lanId}`, passOf(lanId, now));
  failSecrets((call) => (call === 'delete' ? new Error('The store is locked.') : null));
  mockAccess.mockResolvedValue({ staff: true, mobileAllowed: false });
  const signOut = jest.fn().mockResolvedValue(undefined);
  const { rerender } = await renderScreen(app({ session: createSession(lanId), signOut }));
  expect(signOut).toHaveBeenCalledTimes(1);
  expect(kept()).toBeNull();

  await rerender(app({ signOut }));
  says('Quản trị TanDry trên web');
  await fireEvent.press(says('Dùng tài khoản khác'));
  expect(content()).toBeTruthy();
});

test('an answer for somebody who has left changes nothing', async () => {
  let answer = (_: object) => {};
  mockAccess.mockImplementation((token) =>
    token.includes(lanId) ? new Promise((resolve) => (answer = resolve)) : Promise.resolve(welcome),
  );
  const signOut = jest.fn();
  const { rerender } = await renderScreen(app({ session: createSession(lanId), signOut }));
  await rerender(app({ session: createSession(minhId), signOut }));
  expect(content()).toBeTruthy();
  await act(async () => answer({ staff: true, mobileAllowed: false }));
  expect(content()).toBeTruthy();
  expect(signOut).not.toHaveBeenCalled();
});

test('after ten minutes a return asks again, behind the content', async () => {
  await renderScreen(app({ session: createSession(lanId) }));
  const returnAfter = (minutes: number) => {
    jest.mocked(Date.now).mockReturnValue(now + minutes * 60_000);
    return act(async () => moveToForeground(true));
  };
  await returnAfter(9);
  expect(mockAccess).toHaveBeenCalledTimes(1);
  mockAccess.mockRejectedValue(offline);
  await returnAfter(10);
  expect(mockAccess).toHaveBeenCalledTimes(2);
  expect(content()).toBeTruthy();
});
