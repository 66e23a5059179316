import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { TextInput } from 'react-native';
import { setAppCovered } from '@/src/platform/appCovered';
import { Overlay } from '@/src/platform/Overlay';

const sheets = ({ second }: { second: boolean }) => (
  <>
    <Overlay visible onRequestClose={() => {}}>
      <TextInput placeholder="Ghi chú" />
    </Overlay>
    <Overlay visible={second} onRequestClose={() => {}}>
      <TextInput placeholder="Số tiền" />
    </Overlay>
  </>
);

test('a sheet keeps what was typed while the app is covered, and another one waits until then', async () => {
  const { rerender } = await render(sheets({ second: false }));
  await fireEvent.changeText(screen.getByPlaceholderText('Ghi chú'), 'Cà phê');

  await act(() => setAppCovered(true));
  await rerender(sheets({ second: true }));
  expect(screen.queryByPlaceholderText('Số tiền')).toBeNull();

  await act(() => setAppCovered(false));
  screen.getByPlaceholderText('Số tiền');
  screen.getByDisplayValue('Cà phê');
});
