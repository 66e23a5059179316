import { Redirect } from 'expo-router';
import type { ComponentType } from 'react';
import { routes } from '@/src/design/routes';
import { useOwner } from './useOwner';

/** Shows the screen only to signed-in users and in device-only mode. */
export function requireOwner(Screen: ComponentType<{ owner: string }>) {
  return function ScreenWithOwner() {
    const owner = useOwner();
    return owner ? <Screen key={owner} owner={owner} /> : <Redirect href={routes.login} />;
  };
}
