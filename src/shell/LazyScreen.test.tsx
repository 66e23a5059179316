import { fireEvent, screen } from '@testing-library/react-native';
import { TandryText } from '@/src/design/TandryText';
import { renderScreen } from '@/testing/renderScreen';
import { LazyRoom } from './LazyScreen';

const Room = () => <TandryText>Xin chào</TandryText>;

test('a room that could not be fetched opens with the next try', async () => {
  const load = jest.fn().mockRejectedValueOnce(new Error('No connection')).mockResolvedValue(Room);
  await renderScreen(<LazyRoom load={load} />);
  await fireEvent.press(await screen.findByRole('button', { name: 'Thử lại' }));
  await screen.findByText('Xin chào');
});
