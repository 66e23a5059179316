import { useRouter } from 'expo-router';
import { useEffect } from 'react';

const tabPages = ['/', '/transactions', '/planning', '/profile'] as const;
const PREFETCH_DELAY_MS = 2000;

/** Once an owner in a run of the app, however often the dock is mounted. */
let lastOwner: string | null = null;

/** Prepares the other tab pages when the first one has come to rest, so that the first switch is quick too. */
export function useTabPrefetch(owner: string | null, path: string): void {
  const router = useRouter();
  const onTabPage = tabPages.some((page) => page === path);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a switch between tab pages changes nothing
  useEffect(() => {
    if (!onTabPage || !owner || owner === lastOwner) return;
    lastOwner = owner;
    const others = tabPages.filter((page) => page !== path);
    let wanted = true;
    const prepare = () => {
      if (wanted) for (const page of others) router.prefetch(page);
    };
    // Safari has no idle moments to tell of.
    const whenIdle = globalThis.requestIdleCallback ?? setTimeout;
    const timer = setTimeout(() => whenIdle(prepare), PREFETCH_DELAY_MS);
    return () => {
      wanted = false;
      clearTimeout(timer);
    };
  }, [owner, onTabPage]);
}
