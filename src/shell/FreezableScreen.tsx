import { forwardRef, type ReactNode, Suspense, use, useEffect, useState } from 'react';
import type { View } from 'react-native';
import { InnerScreen, type ScreenProps } from 'react-native-screens';

/**
 * A tab page that stands still behind another one. As the library does it by itself, React draws without end once two
 * pages stand still.
 */
export const StillScreen = forwardRef<View, ScreenProps>(({ shouldFreeze = false, ...props }, ref) => {
  const [told, setTold] = useState(false);
  // One drawing later: first the page has to hear that it is covered.
  useEffect(() => {
    const timer = setTimeout(() => setTold(shouldFreeze));
    return () => clearTimeout(timer);
  }, [shouldFreeze]);
  return (
    <Suspense>
      <Still still={shouldFreeze && told}>
        <InnerScreen {...props} ref={ref} freezeOnBlur={false} />
      </Still>
    </Suspense>
  );
});

/** No promise: each time a page stands still React hangs a listener on it, and a promise would keep them all. */
// biome-ignore lint/suspicious/noThenProperty: React waits for whatever has one.
const never: PromiseLike<never> = { then: () => never };

function Still({ still, children }: { still: boolean; children: ReactNode }) {
  if (still) use(never);
  return children;
}
