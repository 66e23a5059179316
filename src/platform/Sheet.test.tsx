import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { TextInput } from 'react-native';
import { setCovered } from '@/src/platform/cover';
import { Overlay } from '@/src/platform/Sheet';

test('a covered sheet is out of sight and reach, and comes back with what was typed', async () => {
  await render(
    <Overlay visible onRequestClose={() => {}}>
      <TextInput placeholder="Ghi chú" />
    </Overlay>,
  );
  await fireEvent.changeText(screen.getByPlaceholderText('Ghi chú'), 'Cà phê');

  await act(() => setCovered(true));
  expect(screen.queryByPlaceholderText('Ghi chú', { includeHiddenElements: false })).toBeNull();

  await act(() => setCovered(false));
  expect(screen.getByDisplayValue('Cà phê')).toBeVisible();
});
