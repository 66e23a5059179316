import { screen } from '@testing-library/react-native';
import { renderScreen } from '@/testing/renderScreen';
import { PlanningHero } from './PlanningHero';

test.each([
  ['vi', 100, 40, 13, 'Còn có thể chi · 13 ngày nữa', '60 ₫', '40%'],
  ['vi', 100, 100, 0, 'Còn có thể chi · 0 ngày nữa', '0 ₫', '100%'],
  ['en', 100, 130, 1, 'Over budget · 1 days left', '-30 ₫', '100%'],
  ['en', 100, -20, null, 'Left to spend', '120 ₫', '0%'],
  ['vi', 0, 20, null, 'Vượt hạn mức', '-20 ₫', '0%'],
  ['vi', 100, null, null, 'Còn có thể chi', '—', '0%'],
])(
  'shows how much money is left in all budgets (language %s)',
  async (language, planned, spent, daysLeft, caption, remaining, usedWidth) => {
    await renderScreen(
      <PlanningHero
        language={language}
        planned={planned}
        spent={spent}
        remaining={spent === null ? null : planned - spent}
        daysLeft={daysLeft}
        formatMoney={(amount) => `${amount} ₫`}
      />,
    );
    screen.getByText(caption);
    screen.getByText(remaining);
    expect(JSON.stringify(screen.toJSON())).toContain(`"width":"${usedWidth}"`);
  },
);
