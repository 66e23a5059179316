import { screen } from '@testing-library/react-native';
import { renderScreen } from '@/testing/renderScreen';
import { PocketFolderCard } from './PocketFolderCard';

test.each([
  [-5, '0%', false],
  [79, '79%', false],
  [80, '80%', true],
  [250, '100%', true],
])(
  'shows how much of a budget was spent: %s percent (width of the bar: %s)',
  async (percent, barWidth, isNearLimit) => {
    await renderScreen(
      <PocketFolderCard
        name="Ăn uống"
        appearance={{ assetId: 'of another version', tone: 'pocketMint' }}
        remainingLabel="còn lại"
        remaining="300.000 ₫"
        percent={percent}
        usedLabel=""
        nearLabel="Sắp chạm hạn mức"
        accessibilityLabel="Ăn uống"
        onPress={() => {}}
        width={148}
      />,
    );
    const widths = JSON.stringify(screen.toJSON()).match(/"width":"-?\d+%"/g);
    expect(widths).toEqual(['"width":"100%"', `"width":"${barWidth}"`]);
    expect(screen.queryAllByText('Sắp chạm hạn mức')).toHaveLength(isNearLimit ? 1 : 0);
  },
);
