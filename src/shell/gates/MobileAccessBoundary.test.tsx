/*
 * Tests the boundary that shows the app only to accounts the server allows. `mockAccess` takes the
 * place of the server and answers with a reply, an error or a promise that the test resolves
 * later. Permissions are kept in a fake secret store, and `Date.now` is fixed so that their age is
 * exact. One finder sees only visible content and the other also finds hidden content, which shows
 * whether the app was mounted at all.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import { ApiError } from '@/src/session/apiClient';
import type { AuthContextValue } from '@/src/session/useAuth';
import { setForeground } from '@/testing/platform/device';
import { failSecrets } from '@/testing/platform/secrets';
import { renderScreen } from '@/testing/renderScreen';
import { testPhone } from '@/testing/testPhone';
import { createSession, lanId, minhId, WithAuth } from '@/testing/WithAuth';
import { MobileAccessBoundary } from './MobileAccessBoundary';
import { cachedMobileAccessAllowed, mobileAccessAllowed } from './mobileAccess';

/**
 * The factory below runs while the imports are loading, before this constant has a value. It
 * therefore wraps the mock in a function, which looks the constant up only when a request is made.
 */
const mockAccess = jest.fn();
jest.mock('@/src/session/tandryApi', () => ({
  tandryApi: { accountAccess: (token: string) => mockAccess(token) },
}));

const allowedReply = { staff: false, mobileAllowed: true };
const offline = new ApiError('', 0);
const hour = 3_600_000;
const now = Date.parse('2026-03-02T05:00:00Z');
const storedAccess = (owner: string, checkedAt: number) =>
  JSON.stringify({ owner, allowed: true, checkedAt });

const app = (auth: Partial<AuthContextValue>) => (
  <WithAuth {...auth}>
    <MobileAccessBoundary>
      <Text>Ví của tôi</Text>
    </MobileAccessBoundary>
  </WithAuth>
);
const findVisibleContent = () => screen.queryByText('Ví của tôi');
const findMountedContent = () => screen.queryByText('Ví của tôi', { includeHiddenElements: true });
const expectText = (text: string) => screen.getByText(text);

beforeEach(() => {
  jest.spyOn(Date, 'now').mockReturnValue(now);
  testPhone.secrets.clear();
  failSecrets(null);
  mockAccess.mockReset().mockResolvedValue(allowedReply);
});

test("the server's permission to use the app is valid for one day", () => {
  expect([allowedReply, { staff: true, mobileAllowed: true }].map(mobileAccessAllowed)).toEqual([true, true]);
  // An incomplete reply or one with wrong types gives no access: `{ mobileAllowed: true }` lacks
  // `staff`, and 'true' is a string instead of a boolean.
  const rejections = [null, '', {}, { mobileAllowed: true }, { staff: false, mobileAllowed: 'true' }];
  expect(rejections.some(mobileAccessAllowed)).toBe(false);

  const valid = (stored: object) =>
    cachedMobileAccessAllowed({ owner: lanId, allowed: true, ...stored }, lanId, now);
  // A permission that is one millisecond short of 24 hours old is still valid, and at exactly 24
  // hours it no longer is. A time in the future, another owner or a missing time is refused as
  // well.
  expect([{ checkedAt: now }, { checkedAt: now - 24 * hour + 1 }].map(valid)).toEqual([true, true]);
  expect(
    [{ checkedAt: now + 1 }, { checkedAt: now - 24 * hour }, { checkedAt: now, owner: minhId }, {}].some(
      valid,
    ),
  ).toBe(false);
});

test('opens the app only if the server allows the account', async () => {
  // Keeps the promise's `resolve` function, so that the test can look at the screen before the
  // reply arrives.
  let sendReply = (_: object) => {};
  mockAccess.mockReturnValue(new Promise((resolve) => (sendReply = resolve)));
  await renderScreen(app({ session: createSession(lanId) }));
  expectText('Đang xác minh tài khoản');
  // Hiding the content wouldn't be enough here, because mounted content could already start its
  // work for an account that isn't verified yet.
  expect(findMountedContent()).toBeNull();
  await act(async () => sendReply(allowedReply));
  expect(findVisibleContent()).toBeTruthy();
  expect(JSON.parse(testPhone.secrets.get(`tandry_mobile_access_v1_${lanId}`)!)).toEqual({
    owner: lanId,
    allowed: true,
    checkedAt: now,
  });
});

test.each([
  ['after 23 hours', 23, true],
  ['after 25 hours', 25, false],
])('the user can use the app offline for one day (%s)', async (_, hours, isAllowed) => {
  testPhone.secrets.set(`tandry_mobile_access_v1_${lanId}`, storedAccess(lanId, now - hours * hour));
  // The server can't be reached, so the stored permission alone decides.
  mockAccess.mockRejectedValue(offline);
  await renderScreen(app({ session: createSession(lanId) }));
  expect(Boolean(findVisibleContent())).toBe(isAllowed);
  // Only the row with 25 hours goes on. It checks that a retry opens the app once the server
  // answers.
  if (isAllowed) return;
  expectText('Chưa xác minh được quyền truy cập');
  mockAccess.mockResolvedValue(allowedReply);
  await fireEvent.press(expectText('Thử lại'));
  expect(findVisibleContent()).toBeTruthy();
});

test('signs the user out if the server rejects the account', async () => {
  testPhone.secrets.set(`tandry_mobile_access_v1_${lanId}`, storedAccess(lanId, now));
  // The stored permission is still fresh and can't be deleted. The user must be signed out all the
  // same.
  failSecrets((call) => (call === 'delete' ? new Error('The store is locked.') : null));
  mockAccess.mockResolvedValue({ staff: true, mobileAllowed: false });
  const signOut = jest.fn().mockResolvedValue(undefined);
  const { rerender } = await renderScreen(app({ session: createSession(lanId), signOut }));
  expect(signOut).toHaveBeenCalledTimes(1);
  expect(findMountedContent()).toBeNull();

  // The session is gone now, but the explanation stays until the user chooses to use another
  // account.
  await rerender(app({ signOut }));
  expectText('Quản trị TanDry trên web');
  await fireEvent.press(expectText('Dùng tài khoản khác'));
  expect(findVisibleContent()).toBeTruthy();
});

test("ignores the server's reply if the user has signed out meanwhile", async () => {
  let sendReply = (_: object) => {};
  // Holds back only the reply for the first account. The second one is answered at once.
  mockAccess.mockImplementation((token) =>
    token.includes(lanId) ? new Promise((resolve) => (sendReply = resolve)) : Promise.resolve(allowedReply),
  );
  const signOut = jest.fn();
  const { rerender } = await renderScreen(app({ session: createSession(lanId), signOut }));
  await rerender(app({ session: createSession(minhId), signOut }));
  expect(findVisibleContent()).toBeTruthy();
  // This late reply rejects the first account. The second account is the current one by now, so it
  // must neither lose access nor be signed out.
  await act(async () => sendReply({ staff: true, mobileAllowed: false }));
  expect(findVisibleContent()).toBeTruthy();
  expect(signOut).not.toHaveBeenCalled();
});

test('asks the server again after ten minutes whether the account is allowed', async () => {
  await renderScreen(app({ session: createSession(lanId) }));
  const returnAfter = (minutes: number) => {
    // The minutes count from the start of the test, not from the previous return.
    jest.mocked(Date.now).mockReturnValue(now + minutes * 60_000);
    return act(async () => setForeground(true));
  };
  await returnAfter(9);
  expect(mockAccess).toHaveBeenCalledTimes(1);
  mockAccess.mockRejectedValue(offline);
  await returnAfter(10);
  expect(mockAccess).toHaveBeenCalledTimes(2);
  // The second request failed, but the permission from the first is only ten minutes old, so the
  // app stays open.
  expect(findVisibleContent()).toBeTruthy();
});
