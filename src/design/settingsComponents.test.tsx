/*
 * Checks the accessible names and states that rows and group labels give to screen readers.
 */
import { screen } from '@testing-library/react-native';
import { renderScreen } from '@/testing/renderScreen';
import { FieldRow, GroupLabel, PaperGroup } from './settingsComponents';

const nothing = () => {};

test('screen readers read the title of a row first', async () => {
  // Leaves a `false` between the two rows, as a switched-off condition does in a real screen.
  const hidden = false;
  await renderScreen(
    <PaperGroup>
      <FieldRow icon="wallet-outline" title="Ví" meta="3 ví" onPress={nothing} />
      {hidden && <FieldRow icon="cash" title="Tiền mặt" />}
      <FieldRow icon="cash" title="Thẻ" accessibilityLabel="Mở thẻ" disabled onPress={nothing} />
    </PaperGroup>,
  );
  // The title comes first in the name, although the meta line is placed above it.
  expect(screen.getByRole('button', { name: 'Ví, 3 ví' })).toBeTruthy();
  // An explicit label replaces the title, and a disabled row is still announced as a button.
  expect(screen.getByRole('button', { name: 'Mở thẻ', disabled: true })).toBeTruthy();
});

test('converts labels to upper case', async () => {
  const label = 'Chế độ';
  await renderScreen(<GroupLabel>{label}</GroupLabel>);
  expect(screen.getByRole('header', { name: 'CHẾ ĐỘ' })).toBeTruthy();
});
