import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { TextInput } from 'react-native';
import { setAppCovered } from '@/src/platform/appCovered';
import { Overlay } from '@/src/platform/Overlay';

const sheets = ({ isSecondVisible }: { isSecondVisible: boolean }) => (
  <>
    <Overlay visible onRequestClose={() => {}}>
      <TextInput placeholder="Ghi chú" />
    </Overlay>
    <Overlay visible={isSecondVisible} onRequestClose={() => {}}>
      <TextInput placeholder="Số tiền" />
    </Overlay>
  </>
);

test('keeps typed text while the app is locked', async () => {
  const { rerender } = await render(sheets({ isSecondVisible: false }));
  await fireEvent.changeText(screen.getByPlaceholderText('Ghi chú'), 'Cà phê');

  await act(() => setAppCovered(true));
  await rerender(sheets({ isSecondVisible: true }));
  expect(screen.queryByPlaceholderText('Số tiền')).toBeNull();

  await act(() => setAppCovered(false));
  screen.getByPlaceholderText('Số tiền');
  screen.getByDisplayValue('Cà phê');
});
