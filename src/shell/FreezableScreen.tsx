import { forwardRef, type ReactNode, Suspense, use, useEffect, useState } from 'react';
import type { View } from 'react-native';
import { InnerScreen, type ScreenProps } from 'react-native-screens';

/**
 * A tab page that doesn't render while another page covers it. The library's own `freezeOnBlur` can cause an endless
 * loop.
 */
export const FreezableScreen = forwardRef<View, ScreenProps>(({ shouldFreeze = false, ...props }, ref) => {
  const [canFreeze, setCanFreeze] = useState(false);
  // Freezes the page one render later, so that its components first learn that it is covered.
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

/** React waits for this object forever. A real promise would collect a listener each time a page is frozen. */
// biome-ignore lint/suspicious/noThenProperty: React waits for any object that has a `then` method.
const neverResolves: PromiseLike<never> = { then: () => neverResolves };

function Freeze({ frozen, children }: { frozen: boolean; children: ReactNode }) {
  if (frozen) use(neverResolves);
  return children;
}
