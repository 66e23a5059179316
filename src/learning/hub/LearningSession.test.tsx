/*
 * Runs the whole learning screen against the test database and breaks the storage at chosen
 * moments. The tests tap through the Vietnamese interface, restore the storage, retry, and then
 * check both the screen and the stored documents. Each test that checks stored data unmounts the
 * screen first. All taps share one clock that keeps running from test to test.
 */
import { configure, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { guestOwnerId } from '@/src/ledger/guestFinance';
import { failDatabase } from '@/testing/platform/database';
import { renderScreen } from '@/testing/renderScreen';
import { WithAuth } from '@/testing/WithAuth';
import { learningDrafts, learningProgress } from '../progress/learningStores';
import { LearningSession } from './LearningSession';

// The router can go back but has no back or replace function, so these tests can't leave the
// screen itself.
jest.mock('expo-router', () => ({
  useIsFocused: () => true,
  usePathname: () => '/learning-preview',
  useRouter: () => ({ canGoBack: () => true }),
}));

// Rendering the whole screen with its storage can take long on a busy machine.
configure({ asyncUtilTimeout: 4000 });
// A test waits for several elements in a row, so its limit must be well above the 4 seconds
// allowed for a single wait.
jest.setTimeout(20_000);

const renderSession = (owner = guestOwnerId) =>
  renderScreen(
    <WithAuth localMode>
      <LearningSession owner={owner} />
    </WithAuth>,
  );
/**
 * This is never reset, so the first tap of a test is also later than the last tap of the test
 * before it.
 */
let tapTimeMs = 0;
/** Taps an element. Taps are one second apart, so they are not double taps. */
const pressText = async (name: string) => {
  tapTimeMs += 1000;
  const tap = { timeStamp: tapTimeMs, nativeEvent: {} };
  await fireEvent.press(await screen.findByText(name), tap);
};
const storageErrorText = 'Không truy cập được tiến trình. Chưa ghi đè dữ liệu cũ.';
const breakStorage = () => failDatabase(() => new Error('The disk is full.'));

// Runs even when a test fails halfway, so broken storage doesn't spread to the next test.
afterEach(() => failDatabase(null));

test('shows the learning progress after a successful retry', async () => {
  // The storage must fail before the screen is rendered, so that the very first load is affected.
  breakStorage();
  await renderSession();
  await screen.findAllByText(storageErrorText);
  expect(screen.queryByRole('button', { name: 'Bắt đầu học' })).toBeNull();
  // A count of zero here would look as if the user's progress had been lost.
  expect(screen.queryByText('0/30 bài đã xong')).toBeNull();
  failDatabase(null);
  await pressText('Thử tải lại tiến trình');
  expect(await screen.findByRole('button', { name: 'Bắt đầu học', disabled: false })).toBeEnabled();
});

test('saves a finished lesson only once after a retry', async () => {
  const lesson = { lessonId: 'tandry.vi.financial.v1.13', version: 1 };
  // All three questions are answered in the draft, so the lesson can be finished right after it is
  // opened.
  await learningDrafts.save(guestOwnerId, { ...lesson, answers: [0, 1, 2] });
  await renderSession();
  await pressText('Học tiếp');
  breakStorage();
  await pressText('Hoàn thành bài');
  await screen.findAllByText(storageErrorText);
  // This second attempt also fails. Together with the one after the retry, there are three
  // attempts that may leave just one record.
  await pressText('Hoàn thành bài');
  failDatabase(null);
  await pressText('Thử tải lại tiến trình');
  await waitFor(() => expect(screen.queryByText(storageErrorText)).toBeNull());
  await pressText('Hoàn thành bài');
  await screen.findByText('+20 XP');
  screen.getByText('1/30');
  await screen.unmount();
  expect(await learningDrafts.load(guestOwnerId)).toBeNull();
  // The array must match in length too, so a duplicate record would fail the test.
  expect((await learningProgress.load(guestOwnerId)).completed).toMatchObject([lesson]);
});

test('saves the quiz answers after a retry', async () => {
  const lesson = { lessonId: 'tandry.vi.financial.v1.13', version: 1 };
  // A separate owner keeps the records of the guest in the previous test out of this one.
  await learningDrafts.save('lan', { ...lesson, answers: [0, null, null] });
  await renderSession('lan');
  await pressText('Học tiếp');
  breakStorage();
  for (const question of ['Câu hỏi 2/3', 'Câu hỏi 3/3']) {
    await screen.findByText(new RegExp(`^${question} ·`));
    // Picks the second choice, index 1, for both open questions. That is why the draft ends as [0,
    // 1, 1].
    await fireEvent.press(screen.getAllByRole('radio')[1]!);
    await pressText('Tiếp tục');
  }
  await screen.findAllByText(storageErrorText);
  failDatabase(null);
  // No question is answered again after this, so the retry itself must save the answers given
  // during the failure.
  await pressText('Thử tải lại tiến trình');
  await waitFor(() => expect(screen.queryByText(storageErrorText)).toBeNull());
  await screen.unmount();
  expect(await learningDrafts.load('lan')).toEqual({ ...lesson, answers: [0, 1, 1] });
});

test('reopens a lesson where the user left it', async () => {
  await renderSession('minh');
  await pressText('Bắt đầu học');
  await pressText('Tiếp tục');
  await pressText('Xem đáp án');
  await pressText('Tiếp tục');
  await screen.findByText(/^Thẻ 3 trên/);
  // The exit button is found by its role and not by text, so this tap has to advance the clock
  // itself.
  tapTimeMs += 1000;
  await fireEvent.press(screen.getByRole('button', { name: 'Thoát bài học' }), {
    timeStamp: tapTimeMs,
    nativeEvent: {},
  });
  await pressText('Thoát');
  // The button still says "start" and not "continue", yet the lesson must open at card 3, from the
  // position stored on exit.
  await pressText('Bắt đầu học');
  await screen.findByText(/^Thẻ 3 trên/);
});
