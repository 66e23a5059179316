const dockPages = ['/', '/transactions', '/accounts', '/budgets', '/planning', '/profile'];

/** The six pages over which the navigation dock floats. */
export const dockVisibleOn = (path: string): boolean => dockPages.includes(path.replace(/\/$/, '') || '/');

/** Room below a screen's content, so that its end can be scrolled clear of the dock. Null: no dock, whatever the path. */
export function screenBottomPadding(path: string | null, bottomInset: number, fontScale: number): number {
  if (path === null || !dockVisibleOn(path)) return 24 + bottomInset;
  return 124 + bottomInset + Math.max(0, fontScale - 1) * 80;
}
