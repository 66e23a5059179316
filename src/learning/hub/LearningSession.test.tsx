import { configure, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { guestOwnerId } from '@/src/ledger/guestFinance';
import { failDatabase } from '@/testing/platform/database';
import { renderScreen } from '@/testing/renderScreen';
import { WithAuth } from '@/testing/WithAuth';
import { learningDrafts, learningProgress } from '../progress/learningStores';
import { LearningSession } from './LearningSession';

jest.mock('expo-router', () => ({
  useIsFocused: () => true,
  usePathname: () => '/learning-preview',
  useRouter: () => ({ canGoBack: () => true }),
}));

// A whole page with its storage takes a while on a busy machine.
configure({ asyncUtilTimeout: 4000 });
jest.setTimeout(20_000);

const open = (owner = guestOwnerId) =>
  renderScreen(
    <WithAuth localMode>
      <LearningSession owner={owner} />
    </WithAuth>,
  );
let time = 0;
/** No tap comes sooner than a second after the last. */
const press = async (name: string) => {
  time += 1000;
  const tap = { timeStamp: time, nativeEvent: {} };
  await fireEvent.press(await screen.findByText(name), tap);
};
const failure = 'Không truy cập được tiến trình. Chưa ghi đè dữ liệu cũ.';
const breakStorage = () => failDatabase(() => new Error('The disk is full.'));

afterEach(() => failDatabase(null));

test('without its storage the room is shut and claims nothing, and opens again', async () => {
  breakStorage();
  await open();
  await screen.findAllByText(failure);
  expect(screen.queryByRole('button', { name: 'Bắt đầu học' })).toBeNull();
  expect(screen.queryByText('0/30 bài đã xong')).toBeNull();
  failDatabase(null);
  await press('Thử tải lại tiến trình');
  expect(await screen.findByRole('button', { name: 'Bắt đầu học', disabled: false })).toBeEnabled();
});

test('a lesson whose end could not be stored is not lost, and counts once', async () => {
  const lesson = { lessonId: 'tandry.vi.financial.v1.13', version: 1 };
  await learningDrafts.save(guestOwnerId, { ...lesson, answers: [0, 1, 2] });
  await open();
  await press('Học tiếp');
  breakStorage();
  await press('Hoàn thành bài');
  await screen.findAllByText(failure);
  await press('Hoàn thành bài');
  failDatabase(null);
  await press('Thử tải lại tiến trình');
  await waitFor(() => expect(screen.queryByText(failure)).toBeNull());
  await press('Hoàn thành bài');
  await screen.findByText('+20 XP');
  screen.getByText('1/30');
  await screen.unmount();
  expect(await learningDrafts.load(guestOwnerId)).toBeNull();
  expect((await learningProgress.load(guestOwnerId)).completed).toMatchObject([lesson]);
});

test('answers given without the storage are kept once it is back', async () => {
  const lesson = { lessonId: 'tandry.vi.financial.v1.13', version: 1 };
  await learningDrafts.save('somebody', { ...lesson, answers: [0, null, null] });
  await open('somebody');
  await press('Học tiếp');
  breakStorage();
  for (const question of ['Câu hỏi 2/3', 'Câu hỏi 3/3']) {
    await screen.findByText(new RegExp(`^${question} ·`));
    await fireEvent.press(screen.getAllByRole('radio')[1]!);
    await press('Tiếp tục');
  }
  await screen.findAllByText(failure);
  failDatabase(null);
  await press('Thử tải lại tiến trình');
  await waitFor(() => expect(screen.queryByText(failure)).toBeNull());
  await screen.unmount();
  expect(await learningDrafts.load('somebody')).toEqual({ ...lesson, answers: [0, 1, 1] });
});

test('a lesson that was left goes on at its card while the room is open', async () => {
  await open('reader');
  await press('Bắt đầu học');
  await press('Tiếp tục');
  await press('Xem đáp án');
  await press('Tiếp tục');
  await screen.findByText(/^Thẻ 3 trên/);
  time += 1000;
  await fireEvent.press(screen.getByRole('button', { name: 'Thoát bài học' }), {
    timeStamp: time,
    nativeEvent: {},
  });
  await press('Thoát');
  await press('Bắt đầu học');
  await screen.findByText(/^Thẻ 3 trên/);
});
