import { act, fireEvent, screen } from '@testing-library/react-native';
import { renderScreen } from '@/testing/renderScreen';
import { WithAuth } from '@/testing/WithAuth';
import { emailCodeDelivery } from '../emailCodeDelivery';
import { RegisterScreen } from './CodeRequestScreen';

const mockRouter = { push: jest.fn(), dismissTo: jest.fn() };
jest.mock('expo-router', () => ({
  usePathname: () => '/register',
  useRouter: () => mockRouter,
  useFocusEffect: (effect: () => void) => jest.requireActual('react').useEffect(effect, [effect]),
}));
let mockAnswer: (answer: object) => void;
const mockStart = jest.fn(() => new Promise<object>((resolve) => (mockAnswer = resolve)));
jest.mock('../tandryApi', () => ({
  tandryApi: { emailSignupStart: () => mockStart(), authChannels: async () => ({}) },
}));

const sendEmailCode = jest.fn(async () => {});

async function askForCode() {
  const page = await renderScreen(
    <WithAuth configured sendEmailCode={sendEmailCode}>
      <RegisterScreen />
    </WithAuth>,
  );
  await fireEvent.changeText(screen.getByLabelText('Email'), ' An@tandry.test');
  await fireEvent.press(screen.getByRole('checkbox'));
  const button = screen.getByRole('button', { name: 'Gửi mã xác thực' });
  await act(() => {
    button.props.onClick();
    button.props.onClick();
  });
  return page;
}

beforeEach(() => {
  jest.clearAllMocks();
  jest.spyOn(console, 'info').mockImplementation(() => {});
  emailCodeDelivery.reset();
});

test('two quick taps ask once, and lead on to the code', async () => {
  await askForCode();
  await act(async () => mockAnswer({}));
  expect(mockStart).toHaveBeenCalledTimes(1);
  expect(sendEmailCode).toHaveBeenCalledWith('an@tandry.test');
  expect(mockRouter.push.mock.calls).toEqual([
    [{ pathname: '/(auth)/verify-code', params: { channel: 'email', destination: 'an@tandry.test' } }],
  ]);
});

test('whoever went elsewhere meanwhile is not called back', async () => {
  const page = await askForCode();
  await page.unmount();
  await act(async () => mockAnswer({}));
  expect(sendEmailCode).not.toHaveBeenCalled();
  expect(mockRouter.push).not.toHaveBeenCalled();
});
