import { useRouter } from 'expo-router';
import { useEffect, useRef } from 'react';

const tabPages = ['/', '/transactions', '/planning', '/profile'] as const;
const PREFETCH_DELAY_MS = 2000;

/** The last user for whom the main pages were loaded in advance. */
let prefetchedOwner: string | null = null;

/** Loads the main pages in advance, so that they open faster. */
export function useTabPrefetch(owner: string | null, path: string): void {
  const router = useRouter();
  const isTabPage = tabPages.some((page) => page === path);
  const visitedPaths = useRef(new Set<string>()).current;
  useEffect(() => void visitedPaths.add(path), [visitedPaths, path]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: switching between tab pages must not start this again
  useEffect(() => {
    if (!isTabPage || !owner || owner === prefetchedOwner) return;
    prefetchedOwner = owner;
    let isCurrent = true;
    const prefetchTabs = () => {
      if (!isCurrent) return;
      // Ignores pages that were already opened, because loading them again would reset their filters.
      for (const page of tabPages) if (!visitedPaths.has(page)) router.prefetch(page);
    };
    // Safari doesn't support `requestIdleCallback`.
    const runWhenIdle = globalThis.requestIdleCallback ?? setTimeout;
    const timer = setTimeout(() => runWhenIdle(prefetchTabs), PREFETCH_DELAY_MS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [owner, isTabPage]);
}
