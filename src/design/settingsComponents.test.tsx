import { screen } from '@testing-library/react-native';
import { renderScreen } from '@/testing/renderScreen';
import { FieldRow, GroupLabel, PaperGroup } from './settingsComponents';

const nothing = () => {};

test('rows say their title before the small line', async () => {
  const hidden = false;
  await renderScreen(
    <PaperGroup>
      <FieldRow icon="wallet-outline" title="Ví" meta="3 ví" onPress={nothing} />
      {hidden && <FieldRow icon="cash" title="Tiền mặt" />}
      <FieldRow icon="cash" title="Thẻ" accessibilityLabel="Mở thẻ" disabled onPress={nothing} />
    </PaperGroup>,
  );
  expect(screen.getByRole('button', { name: 'Ví, 3 ví' })).toBeTruthy();
  expect(screen.getByRole('button', { name: 'Mở thẻ', disabled: true })).toBeTruthy();
});

test('labels are upper-cased with their accents', async () => {
  const words = 'Chế độ';
  await renderScreen(<GroupLabel>{words}</GroupLabel>);
  expect(screen.getByRole('header', { name: 'CHẾ ĐỘ' })).toBeTruthy();
});
