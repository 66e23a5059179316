import { screen } from '@testing-library/react-native';
import { renderScreen } from '@/testing/renderScreen';
import { WeekColumns } from './WeekColumns';

test('the chart shows large amounts in millions', async () => {
  await renderScreen(
    <WeekColumns
      weeklyExpenses={[45_000, 0, 999_000, 4_450_000]}
      currentWeekIndex={3}
      areAmountsHidden={false}
    />,
  );
  for (const text of ['45k', '0', '999k', '4,5tr']) screen.getByText(text);
});
