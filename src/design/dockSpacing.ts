const dockPages = ['/', '/transactions', '/accounts', '/budgets', '/planning', '/profile'];

/** The six pages over which the navigation dock floats. */
export const dockVisibleOn = (path: string): boolean => dockPages.includes(path.replace(/\/$/, '') || '/');

/** Room below a screen's content, so that its end can be scrolled clear of the dock. */
export function screenBottomPadding(path: string, bottomInset: number, fontScale: number): number {
  if (!dockVisibleOn(path)) return 24 + bottomInset;
  return 124 + bottomInset + Math.max(0, fontScale - 1) * 80;
}
