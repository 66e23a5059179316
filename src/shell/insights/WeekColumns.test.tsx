import { screen } from '@testing-library/react-native';
import { renderScreen } from '@/testing/renderScreen';
import { WeekColumns } from './WeekColumns';

test('a small week is told in thousands beside a large one in millions', async () => {
  await renderScreen(<WeekColumns weeks={[45_000, 0, 999_000, 4_450_000]} current={3} hidden={false} />);
  for (const text of ['45k', '0', '999k', '4,5tr']) screen.getByText(text);
});
