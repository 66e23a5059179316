import { act, screen } from '@testing-library/react-native';
import { pressBackButton } from '@/testing/platform/device';
import { announced } from '@/testing/platform/screenReader';
import { renderScreen } from '@/testing/renderScreen';
import type { BlockLesson } from '../lessonBlocks';
import { lessonBlocksForLanguage } from '../lessonPacks';
import { LessonPlayer } from './LessonPlayer';

let mockInFront = true;
jest.mock('expo-router', () => ({
  useIsFocused: () => mockInFront,
  usePathname: () => '/learning-preview',
}));

const lessonIn = (language: string, number: string) =>
  lessonBlocksForLanguage(language).lessons.find(({ lessonId }) => lessonId.endsWith(number))!;
const lesson = lessonIn('vi', '01');
const indexOf = (block: string) => lesson.blocks.findIndex(({ id }) => id === `01-${block}`);

const onAnswersChange = jest.fn();
const onFinish = jest.fn();
const player = (shown: BlockLesson, block: string) => (
  <LessonPlayer
    lesson={shown}
    initialAnswers={{}}
    initialIndex={indexOf(block)}
    busy={false}
    isSecondTap={() => false}
    onAnswersChange={onAnswersChange}
    onExit={() => {}}
    onFinish={onFinish}
  />
);
const button = (name: string) => screen.getByRole('button', { name });

beforeEach(() => {
  mockInFront = true;
  announced.length = 0;
  jest.clearAllMocks();
});

test('the first answer stays, however fast the next tap comes', async () => {
  await renderScreen(player(lesson, 'quiz-1'));
  expect(button('Tiếp tục')).toBeDisabled();
  const [first, second] = screen.getAllByRole('radio');
  // Both before anything is drawn anew.
  await act(async () => {
    for (const radio of [first, second]) radio!.props.onClick({ persist() {} });
  });
  expect(onAnswersChange.mock.calls).toEqual([[{ '01-quiz-1': 0 }]]);
  expect(announced).toHaveLength(1);
  expect(first).toBeChecked();
  expect(second).toBeDisabled();
  expect(button('Tiếp tục')).toBeEnabled();
});

test.each([
  ['the same question', 'quiz-3', 'CÂU HỎI 3/3'],
  ['the last card', 'summary', 'GHI NHỚ'],
  ['what comes next, where a card is missing', 'card-9', 'HIỂU LẦM HAY SỰ THẬT?'],
])('in the other language the lesson goes on with %s', async (_, block, words) => {
  await renderScreen(player(lesson, block));
  expect(lessonIn('en', '01').blocks.length).toBeLessThan(lesson.blocks.length);
  await screen.rerender(player(lessonIn('en', '01'), block));
  screen.getByText(words);
});

test('the back button asks before it leaves, and only in front', async () => {
  await renderScreen(player(lesson, 'objective'));
  const back = () => act(async () => void expect(pressBackButton()).toBe(true));
  await back();
  screen.getByText('Thoát bài học?');
  await back();
  expect(screen.queryByText('Thoát bài học?')).toBeNull();

  mockInFront = false;
  await screen.rerender(player(lesson, 'objective'));
  expect(pressBackButton()).toBe(false);
});
