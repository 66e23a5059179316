import { type StackNavigationState, withLayoutContext } from 'expo-router';
import { createNativeStackNavigator } from 'expo-router/build/fork/native-stack/createNativeStackNavigator';
import { stackRouterOverride } from 'expo-router/build/layouts/StackClient';
import type { ComponentProps } from 'react';

const { Navigator } = createNativeStackNavigator();
const StackNavigator = withLayoutContext(Navigator);

type Route = StackNavigationState<Record<string, object | undefined>>['routes'][number];

/** Ignores the second tap of a double tap. This prevents the same screen from opening twice. */
const ignoreDoubleTap: typeof stackRouterOverride = (original) => {
  const router = { ...original, ...stackRouterOverride(original) };
  return {
    ...router,
    getStateForAction(state, action, options) {
      const isAlreadyOpen =
        action.type === 'PUSH' && isSameScreen(state.routes[state.index]!, action.payload as Route);
      return isAlreadyOpen ? state : router.getStateForAction(state, action, options);
    },
  };
};

function isSameScreen({ name, params, state }: Route, requested: Pick<Route, 'name' | 'params'>): boolean {
  if (name !== requested.name || JSON.stringify(params) !== JSON.stringify(requested.params)) return false;
  // The page that is currently open inside this screen.
  const innerScreenName = state?.routes[state.index ?? 0]?.name;
  return !innerScreenName || innerScreenName === Reflect.get(requested.params ?? {}, 'screen');
}

/** Contains all screens of the app. A double tap can't open the same screen twice. */
export const ScreenStack = (props: Omit<ComponentProps<typeof StackNavigator>, 'children'>) => (
  <StackNavigator {...props} UNSTABLE_router={ignoreDoubleTap}>
    {null}
  </StackNavigator>
);
