import { forwardRef, type ReactNode, Suspense, use, useEffect, useState } from 'react';
import type { View } from 'react-native';
import { InnerScreen, type ScreenProps } from 'react-native-screens';

/**
 * A tab page that stops rendering while it is hidden. It replaces the library's `freezeOnBlur`, which can cause an
 * endless loop.
 */
export const FreezableScreen = forwardRef<View, ScreenProps>(({ shouldFreeze = false, ...props }, ref) => {
  const [canFreeze, setCanFreeze] = useState(false);
  // Waits for one more render, in which the page's components learn that the page is hidden.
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

/** React waits for this object forever, which stops the rendering. A real promise would use more memory each time. */
// biome-ignore lint/suspicious/noThenProperty: React waits for any object that has a `then` method.
const neverResolvingPromise: PromiseLike<never> = { then: () => neverResolvingPromise };

function Freeze({ frozen, children }: { frozen: boolean; children: ReactNode }) {
  if (frozen) use(neverResolvingPromise);
  return children;
}
