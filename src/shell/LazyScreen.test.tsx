/*
 * Checks that the retry button calls the loader again and then shows the screen.
 */
import { fireEvent, screen } from '@testing-library/react-native';
import { TandryText } from '@/src/design/TandryText';
import { renderScreen } from '@/testing/renderScreen';
import { LazyScreen } from './LazyScreen';

const LoadedScreen = () => <TandryText>Xin chào</TandryText>;

test('the user can load a screen again after an error', async () => {
  // Only the first call fails, so the text can appear only after a second call.
  const load = jest.fn().mockRejectedValueOnce(new Error('No connection')).mockResolvedValue(LoadedScreen);
  await renderScreen(<LazyScreen loadScreen={load} />);
  await fireEvent.press(await screen.findByRole('button', { name: 'Thử lại' }));
  await screen.findByText('Xin chào');
});
