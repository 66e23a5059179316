import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { Text } from 'react-native';
import { routes } from '@/src/design/routes';
import { guestOwnerId } from '@/src/ledger/guestFinance';
import { createSession, lanId, WithAuth } from '@/testing/WithAuth';
import { requireOwner } from './requireOwner';

jest.mock('expo-router', () => ({ Redirect: ({ href }: { href: string }) => mockText(`to ${href}`) }));
const mockText = (text: string) => <Text>{text}</Text>;

const begun = jest.fn();
const Counter = requireOwner(function Counter({ owner }) {
  const [count, setCount] = useState(() => {
    begun(owner);
    return 0;
  });
  return <Text onPress={() => setCount(count + 1)}>{`count ${count}`}</Text>;
});

test('a screen begins anew for each owner, and never for nobody', async () => {
  const usedBy = (who: { session: ReturnType<typeof createSession> | null; localMode?: boolean }) => (
    <WithAuth {...who}>
      <Counter />
    </WithAuth>
  );
  const { rerender } = await render(usedBy({ session: null }));
  expect(screen.getByText(`to ${routes.login}`)).toBeTruthy();
  expect(begun).not.toHaveBeenCalled();

  await act(() => rerender(usedBy({ session: null, localMode: true })));
  await fireEvent.press(screen.getByText('count 0'));
  expect(screen.getByText('count 1')).toBeTruthy();
  await act(() => rerender(usedBy({ session: createSession(lanId) })));
  expect(screen.getByText('count 0')).toBeTruthy();
  await act(() => rerender(usedBy({ session: null })));
  expect(screen.getByText(`to ${routes.login}`)).toBeTruthy();
  expect(begun.mock.calls).toEqual([[guestOwnerId], [lanId]]);
});
