import { type StackNavigationState, withLayoutContext } from 'expo-router';
import { createNativeStackNavigator } from 'expo-router/build/fork/native-stack/createNativeStackNavigator';
import { stackRouterOverride } from 'expo-router/build/layouts/StackClient';
import type { ComponentProps } from 'react';

const { Navigator } = createNativeStackNavigator();
const AllScreens = withLayoutContext(Navigator);

type Place = StackNavigationState<Record<string, object | undefined>>['routes'][number];

/** On a phone, the second tap of a double tap still reaches the page below, and asks for the same screen once more. */
const openingOnce: typeof stackRouterOverride = (original) => {
  const router = { ...original, ...stackRouterOverride(original) };
  return {
    ...router,
    getStateForAction(state, action, options) {
      const again = action.type === 'PUSH' && isAt(state.routes[state.index]!, action.payload as Place);
      return again ? state : router.getStateForAction(state, action, options);
    },
  };
};

function isAt({ name, params, state }: Place, asked: Pick<Place, 'name' | 'params'>): boolean {
  if (name !== asked.name || JSON.stringify(params) !== JSON.stringify(asked.params)) return false;
  // Among pages that lie within this one, somebody may have gone on since.
  const within = state?.routes[state.index ?? 0]?.name;
  return !within || within === Reflect.get(asked.params ?? {}, 'screen');
}

/** The app's screens, one above the other. None is opened twice on top of itself. */
export const ScreenStack = (props: Omit<ComponentProps<typeof AllScreens>, 'children'>) => (
  <AllScreens {...props} UNSTABLE_router={openingOnce}>
    {null}
  </AllScreens>
);
