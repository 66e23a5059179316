/*
 * Tests the navigation bar with a fake router and profile. The mocks read `mockPath` and
 * `mockName` at each render, so a test changes these variables and renders again to simulate
 * navigation.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { DeviceEventEmitter } from 'react-native';
import type { AuthSession } from '@/src/session/useAuth';
import { renderScreen } from '@/testing/renderScreen';
import { createSession, lanId, minhId, WithAuth } from '@/testing/WithAuth';
import { NavigationShell } from './NavigationShell';

/**
 * Jest moves `jest.mock` calls above the imports and lets their factories use outer variables only
 * if the names start with `mock`.
 */
let mockPath = '/';
/**
 * No screen covers the main pages here, so a press navigates directly.
 */
const mockRouter = { canDismiss: () => false, navigate: jest.fn(), prefetch: jest.fn() };
jest.mock('expo-router', () => ({ usePathname: () => mockPath, useRouter: () => mockRouter }));
let mockName = '';
jest.mock('@/src/sync/ProfileProvider', () => ({
  useProfile: () => ({ profile: { displayName: mockName } }),
}));

const dock = (session: AuthSession | null = createSession(lanId)) => (
  <WithAuth session={session}>
    <NavigationShell />
  </WithAuth>
);
const open = (path: string, name = 'Nguyễn Thị an') => {
  mockPath = path;
  mockName = name;
  return renderScreen(dock());
};
/**
 * The camera button stands for the whole bar.
 */
const isShown = () => screen.queryByRole('button', { name: 'Chụp' }) !== null;
const selected = () =>
  screen.getAllByRole('tab', { selected: true }).map((tab) => tab.props.accessibilityLabel);

beforeEach(() => {
  jest.useFakeTimers();
  jest.clearAllMocks();
});
afterEach(() => jest.useRealTimers());

// Also covers a trailing slash, the budgets page, which belongs to the plans tab, and the profile
// tab, which shows the last word of the name.
test.each([
  ['/', 'Nhà'],
  ['/transactions/', 'Chi tiêu'],
  ['/budgets', 'Dự định'],
  ['/profile', 'an'],
])('on the page %s, the navigation bar highlights "%s"', async (path, label) => {
  await open(path);
  expect(selected()).toEqual([label]);
});

test('the navigation bar opens the main pages', async () => {
  // A blank name falls back to `TanDry`, whose first letter is shown. The plans tab is already
  // highlighted on `/budgets`, but pressing it still opens `/planning`.
  await open('/budgets', '  ');
  screen.getByText('T', { includeHiddenElements: true });
  for (const name of ['Nhà', 'Dự định', 'TanDry']) await fireEvent.press(screen.getByRole('tab', { name }));
  await fireEvent.press(screen.getByRole('button', { name: 'Chụp' }));
  expect(mockRouter.navigate.mock.calls.flat()).toEqual(['/', '/planning', '/profile', '/capture']);
});

test('hides the navigation bar while the keyboard is open', async () => {
  const { rerender } = await open('/transactions');
  expect(isShown()).toBe(true);
  await act(async () => DeviceEventEmitter.emit('keyboardDidShow', { endCoordinates: { height: 300 } }));
  expect(isShown()).toBe(false);
  await act(async () => DeviceEventEmitter.emit('keyboardDidHide'));
  expect(isShown()).toBe(true);
  // The bar also stays hidden without a session and on the camera page.
  await rerender(dock(null));
  expect(isShown()).toBe(false);
  mockPath = '/capture';
  await rerender(dock());
  expect(isShown()).toBe(false);
});

test('loads the main pages in advance', async () => {
  const { rerender } = await open('/bills');
  const wait = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));
  await wait(3000);
  const otherSession = createSession(minhId);
  mockPath = '/planning';
  await rerender(dock(otherSession));
  await wait(1999);
  expect(mockRouter.prefetch).not.toHaveBeenCalled();
  // Changing from one main page to another doesn't restart the wait: 1999 ms on `/planning` and
  // 100 ms here are enough together. The two pages that have been opened aren't loaded in advance.
  mockPath = '/';
  await rerender(dock(otherSession));
  await wait(100);
  expect(mockRouter.prefetch.mock.calls.flat()).toEqual(['/transactions', '/profile']);
  // Leaving the main pages and coming back must not load them a second time.
  mockPath = '/bills';
  await rerender(dock(otherSession));
  mockPath = '/';
  await rerender(dock(otherSession));
  await wait(3000);
  expect(mockRouter.prefetch).toHaveBeenCalledTimes(2);
});
