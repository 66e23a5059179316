/*
 * Tests the consent provider together with the real prompt, a fake secret store and a recorder in
 * place of the telemetry module. Tokens and events land in the same array, so the tests can check
 * their order. `Content` draws nothing and only hands the context value to the tests.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import type { AuthSession } from '@/src/session/useAuth';
import { setForeground } from '@/testing/platform/device';
import { failSecrets, storedSecrets } from '@/testing/platform/secrets';
import { renderScreen } from '@/testing/renderScreen';
import { createSession, lanId, WithAuth } from '@/testing/WithAuth';
import { AnalyticsConsentProvider, useAnalyticsConsent } from './AnalyticsConsentProvider';

/**
 * Jest moves `jest.mock` above the imports and lets its factory use outer variables only if their
 * names start with "mock".
 */
const mockSent: string[] = [];
jest.mock('@/src/session/telemetry', () => ({
  configureTelemetry: (token: string | null) => mockSent.push(token ?? 'off'),
  sendTelemetry: (event: string) => mockSent.push(event),
}));

const storageKey = `tandry_analytics_consent_v1_${lanId}`;
const findPrompt = () => screen.queryByText('Chia sẻ thống kê sử dụng?');
const choose = (name: string) => fireEvent.press(screen.getByRole('button', { name }));

let consent: ReturnType<typeof useAnalyticsConsent>;
function Content() {
  consent = useAnalyticsConsent();
  return null;
}
const app = (session: AuthSession | null) => (
  <WithAuth session={session} localMode={session === null}>
    <AnalyticsConsentProvider>
      <Content />
    </AnalyticsConsentProvider>
  </WithAuth>
);
const open = (session: AuthSession | null = createSession(lanId)) => renderScreen(app(session));

beforeEach(() => {
  storedSecrets.clear();
  failSecrets(null);
  mockSent.length = 0;
});

test('asks whether the app may send usage statistics', async () => {
  // This is neither "yes" nor "no", so it counts as no answer and the prompt must appear.
  storedSecrets.set(storageKey, 'perhaps');
  await open();
  expect(screen.queryByRole('button', { name: 'Đóng' })).toBeNull();
  failSecrets((call) => (call === 'set' ? new Error('The store is full.') : null));
  await choose('Đồng ý');
  screen.getByText('Chưa lưu được lựa chọn. Hãy thử lại.');
  expect(mockSent).toEqual([]);

  failSecrets(null);
  await choose('Đồng ý');
  expect(findPrompt()).toBeNull();
  expect(storedSecrets.get(storageKey)).toBe('yes');
  expect(mockSent).toEqual([`token of ${lanId}`, 'first_open', 'app_open']);
});

test('stops sending usage statistics when the user forbids it', async () => {
  storedSecrets.set(storageKey, 'yes').set(`${storageKey}_observed`, 'yes');
  const { rerender } = await open();
  await act(async () => setForeground(true));
  await rerender(app(createSession(lanId, 'renewed')));
  // The start gives the token and the first `app_open`, and the return to the foreground gives the
  // second. The renewed token runs the effect again: its cleanup records "off" before the new
  // token is set.
  const events = [`token of ${lanId}`, 'app_open', 'app_open', 'off', 'renewed', 'app_open'];
  expect(mockSent).toEqual(events);

  await act(async () => consent.openChoice());
  screen.getByText('Hiện tại: đang chia sẻ.');
  await choose('Không đồng ý');
  expect(findPrompt()).toBeNull();
  expect([consent.enabled, consent.decided]).toEqual([false, true]);
  await act(async () => setForeground(true));
  // Compared as a set because both `choose` and the effect's cleanup turn telemetry off. What
  // matters is that no event follows.
  expect(new Set(mockSent.slice(events.length))).toEqual(new Set(['off']));
});

test("doesn't ask about usage statistics if the user has no account", async () => {
  await open(null);
  await act(async () => consent.openChoice());
  // Without a session there is no storage key, so this returns before it writes anything.
  await consent.choose(true);
  expect(findPrompt()).toBeNull();
  expect([...storedSecrets.keys()].join()).not.toContain('analytics');
});
