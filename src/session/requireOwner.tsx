import { Redirect } from 'expo-router';
import type { ComponentType } from 'react';
import { routes } from '@/src/design/routes';
import { useOwner } from './useOwner';

/**
 * A screen for whoever keeps money here, with an account or without; nobody else gets past the door. It begins anew for
 * each owner, so that nothing of one is left for the next.
 */
export function requireOwner(Screen: ComponentType<{ owner: string }>) {
  return function OwnersOnly() {
    const owner = useOwner();
    return owner ? <Screen key={owner} owner={owner} /> : <Redirect href={routes.login} />;
  };
}
