import { act, screen } from '@testing-library/react-native';
import { pressBackButton } from '@/testing/platform/device';
import { announcedMessages } from '@/testing/platform/screenReader';
import { renderScreen } from '@/testing/renderScreen';
import type { BlockLesson } from '../lessonBlocks';
import { lessonBlocksForLanguage } from '../lessonPacks';
import { LessonPlayer } from './LessonPlayer';

let mockIsFocused = true;
jest.mock('expo-router', () => ({
  useIsFocused: () => mockIsFocused,
  usePathname: () => '/learning-preview',
}));

const lessonIn = (language: string, number: string) =>
  lessonBlocksForLanguage(language).lessons.find(({ lessonId }) => lessonId.endsWith(number))!;
const lesson = lessonIn('vi', '01');
const indexOf = (block: string) => lesson.blocks.findIndex(({ id }) => id === `01-${block}`);

const onAnswersChange = jest.fn();
const onFinish = jest.fn();
const lessonPlayer = (shownLesson: BlockLesson, block: string) => (
  <LessonPlayer
    lesson={shownLesson}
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
  mockIsFocused = true;
  announcedMessages.length = 0;
  jest.clearAllMocks();
});

test('counts only the first answer to a question', async () => {
  await renderScreen(lessonPlayer(lesson, 'quiz-1'));
  expect(button('Tiếp tục')).toBeDisabled();
  const [first, second] = screen.getAllByRole('radio');
  // Taps two answers before the component renders again.
  await act(async () => {
    for (const radio of [first, second]) radio!.props.onClick({ persist() {} });
  });
  expect(onAnswersChange.mock.calls).toEqual([[{ '01-quiz-1': 0 }]]);
  expect(announcedMessages).toHaveLength(1);
  expect(first).toBeChecked();
  expect(second).toBeDisabled();
  expect(button('Tiếp tục')).toBeEnabled();
});

test.each([
  ['the same question', 'quiz-3', 'CÂU HỎI 3/3'],
  ['the last card', 'summary', 'GHI NHỚ'],
  ['the next card if one is missing', 'card-9', 'HIỂU LẦM HAY SỰ THẬT?'],
])('continues the lesson after the user changes the language: %s', async (_, block, words) => {
  await renderScreen(lessonPlayer(lesson, block));
  expect(lessonIn('en', '01').blocks.length).toBeLessThan(lesson.blocks.length);
  await screen.rerender(lessonPlayer(lessonIn('en', '01'), block));
  screen.getByText(words);
});

test('asks the user before closing a lesson', async () => {
  await renderScreen(lessonPlayer(lesson, 'objective'));
  const pressBack = () => act(async () => void expect(pressBackButton()).toBe(true));
  await pressBack();
  screen.getByText('Thoát bài học?');
  await pressBack();
  expect(screen.queryByText('Thoát bài học?')).toBeNull();

  mockIsFocused = false;
  await screen.rerender(lessonPlayer(lesson, 'objective'));
  expect(pressBackButton()).toBe(false);
});
