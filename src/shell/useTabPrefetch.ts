import { useRouter } from 'expo-router';
import { useEffect, useRef } from 'react';

const tabPages = ['/', '/transactions', '/planning', '/profile'] as const;
const PREFETCH_DELAY_MS = 2000;

/** Once an owner in a run of the app, however often the dock is mounted. */
let lastOwner: string | null = null;

/** Prepares the other tab pages when the first one has come to rest, so that the first switch is quick too. */
export function useTabPrefetch(owner: string | null, path: string): void {
  const router = useRouter();
  const onTabPage = tabPages.some((page) => page === path);
  const visited = useRef(new Set<string>()).current;
  useEffect(() => void visited.add(path), [visited, path]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a switch between tab pages changes nothing
  useEffect(() => {
    if (!onTabPage || !owner || owner === lastOwner) return;
    lastOwner = owner;
    let wanted = true;
    const prepare = () => {
      if (!wanted) return;
      // Preparing a page that is there already would take its filters from it.
      for (const page of tabPages) if (!visited.has(page)) router.prefetch(page);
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
