const pagesWithBottomNavigation = ['/', '/transactions', '/accounts', '/budgets', '/planning', '/profile'];

/** Whether the app's bottom navigation is shown on this page. */
export const dockVisibleOn = (path: string): boolean =>
  pagesWithBottomNavigation.includes(path.replace(/\/$/, '') || '/');

/** Returns the space that the bottom navigation needs below a screen's content. */
export function screenBottomPadding(path: string | null, bottomInset: number, fontScale: number): number {
  if (path === null || !dockVisibleOn(path)) return 24 + bottomInset;
  return 124 + bottomInset + Math.max(0, fontScale - 1) * 80;
}
