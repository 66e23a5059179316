import { useCallback, useEffect, useRef } from 'react';

/** Tells whether the screen is still there: whoever has gone on to something else is not called back. */
export function useIsMounted(): () => boolean {
  const open = useRef(false);
  useEffect(() => {
    open.current = true;
    return () => {
      open.current = false;
    };
  }, []);
  return useCallback(() => open.current, []);
}
