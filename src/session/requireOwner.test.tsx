/*
 * Follows one screen wrapped by requireOwner from signed out to device-only mode, to a signed-in
 * user and back. The press counter shows whether the screen's state survives a change of owner.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { useState } from 'react';
import { Text } from 'react-native';
import { routes } from '@/src/design/routes';
import { guestOwnerId } from '@/src/ledger/guestFinance';
import { createSession, lanId, WithAuth } from '@/testing/WithAuth';
import { requireOwner } from './requireOwner';

jest.mock('expo-router', () => ({ Redirect: ({ href }: { href: string }) => mockText(`to ${href}`) }));
/**
 * Jest moves jest.mock above this constant. That works because Redirect calls mockText only when
 * it renders, and the "mock" prefix lets the factory refer to it.
 */
const mockText = (text: string) => <Text>{text}</Text>;

const onMount = jest.fn();
const Counter = requireOwner(function Counter({ owner }) {
  // A state initializer runs on mount and not on later renders, so onMount records one owner per
  // mount.
  const [count, setCount] = useState(() => {
    onMount(owner);
    return 0;
  });
  return <Text onPress={() => setCount(count + 1)}>{`count ${count}`}</Text>;
});

test('opens the login page if no user is signed in', async () => {
  const renderWith = (auth: { session: ReturnType<typeof createSession> | null; localMode?: boolean }) => (
    <WithAuth {...auth}>
      <Counter />
    </WithAuth>
  );
  const { rerender } = await render(renderWith({ session: null }));
  expect(screen.getByText(`to ${routes.login}`)).toBeTruthy();
  expect(onMount).not.toHaveBeenCalled();

  await act(() => rerender(renderWith({ session: null, localMode: true })));
  await fireEvent.press(screen.getByText('count 0'));
  expect(screen.getByText('count 1')).toBeTruthy();
  // The new owner changes the key, so Counter mounts again and its count falls from 1 to 0.
  await act(() => rerender(renderWith({ session: createSession(lanId) })));
  expect(screen.getByText('count 0')).toBeTruthy();
  await act(() => rerender(renderWith({ session: null })));
  expect(screen.getByText(`to ${routes.login}`)).toBeTruthy();
  expect(onMount.mock.calls).toEqual([[guestOwnerId], [lanId]]);
});
