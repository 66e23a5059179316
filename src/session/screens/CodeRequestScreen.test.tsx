/*
 * Tests that the sign-up screen starts one request per submission and drops a reply that comes too
 * late. The reply is held back until a test calls mockReply, so each test can act while the
 * request is still running.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { renderScreen } from '@/testing/renderScreen';
import { WithAuth } from '@/testing/WithAuth';
import { emailCodeDelivery } from '../emailCodeDelivery';
import { RegisterScreen } from './CodeRequestScreen';

const mockRouter = { push: jest.fn(), dismissTo: jest.fn() };
jest.mock('expo-router', () => ({
  usePathname: () => '/register',
  useRouter: () => mockRouter,
  // An ordinary effect stands in for the focus effect, so unmounting runs the same cleanup as
  // leaving the screen.
  useFocusEffect: (effect: () => void) => jest.requireActual('react').useEffect(effect, [effect]),
}));
let mockReply: (reply: object) => void;
const mockStart = jest.fn(() => new Promise<object>((resolve) => (mockReply = resolve)));
jest.mock('../tandryApi', () => ({
  tandryApi: { emailSignupStart: () => mockStart(), authChannels: async () => ({}) },
}));

const sendEmailCode = jest.fn(async () => {});

async function submitEmail() {
  const page = await renderScreen(
    <WithAuth configured sendEmailCode={sendEmailCode}>
      <RegisterScreen />
    </WithAuth>,
  );
  await fireEvent.changeText(screen.getByLabelText('Email'), ' An@tandry.test');
  await fireEvent.press(screen.getByRole('checkbox'));
  const button = screen.getByRole('button', { name: 'Gửi mã xác thực' });
  // Both presses happen before the screen renders again, so the disabled look of a busy button
  // can't stop the second one.
  await act(() => {
    button.props.onClick();
    button.props.onClick();
  });
  return page;
}

beforeEach(() => {
  jest.clearAllMocks();
  jest.spyOn(console, 'info').mockImplementation(() => {});
  // The delivery state lives outside the component and would otherwise carry over between tests.
  emailCodeDelivery.reset();
});

test('sends only one code after a double tap', async () => {
  await submitEmail();
  await act(async () => mockReply({}));
  expect(mockStart).toHaveBeenCalledTimes(1);
  expect(sendEmailCode).toHaveBeenCalledWith('an@tandry.test');
  expect(mockRouter.push.mock.calls).toEqual([
    [{ pathname: '/(auth)/verify-code', params: { channel: 'email', destination: 'an@tandry.test' } }],
  ]);
});

test('does not open the next screen if the user has already left', async () => {
  const page = await submitEmail();
  await page.unmount();
  await act(async () => mockReply({}));
  expect(sendEmailCode).not.toHaveBeenCalled();
  expect(mockRouter.push).not.toHaveBeenCalled();
});
