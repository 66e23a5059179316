import { forwardRef, type ReactNode, Suspense, use, useEffect, useState } from 'react';
import type { View } from 'react-native';
import { InnerScreen, type ScreenProps } from 'react-native-screens';

/** A page that isn't rendered again while it is hidden. */
export const FreezableScreen = forwardRef<View, ScreenProps>(({ shouldFreeze = false, ...props }, ref) => {
  const [canFreeze, setCanFreeze] = useState(false);
  // Waits a moment, so that the page's components notice that the page is hidden.
  useEffect(() => {
    const timer = setTimeout(() => setCanFreeze(shouldFreeze));
    return () => clearTimeout(timer);
  }, [shouldFreeze]);
  return (
    <Suspense>
      <Freeze frozen={shouldFreeze && canFreeze}>
        <InnerScreen {...props} ref={ref} freezeOnBlur={false} />
      </Freeze>
    </Suspense>
  );
});

/** A promise that never resolves. React stops rendering a component that waits for it. */
// biome-ignore lint/suspicious/noThenProperty: React waits for any object that has a `then` method.
const neverResolvingPromise: PromiseLike<never> = { then: () => neverResolvingPromise };

function Freeze({ frozen, children }: { frozen: boolean; children: ReactNode }) {
  if (frozen) use(neverResolvingPromise);
  return children;
}
