/*
 * Joins the route tables of all areas into one and finds the route for a request. The patterns are
 * turned into matchers once, when the module loads, and `findRoute` then tries them in order.
 */
import { announcementRoutes } from './announcements';
import { cashflowRoutes } from './cashflow';
import { collectionRoutes } from './collections';
import { exportRoutes } from './export';
import { fileRoutes } from './files';
import { forecastRoutes } from './forecast';
import { keepsakeRoutes } from './keepsakes';
import { learningRoutes } from './learning';
import { planningRoutes } from './planning';
import { profileRoutes } from './profile';
import { receiptRoutes } from './receipts';
import { reconciliationRoutes } from './reconciliations';
import { createMatcher, type Route, type Routes } from './routing';
import { signInRoutes } from './signIn';
import { supabaseAuthRoutes } from './supabaseAuth';
import { transactionRoutes } from './transactions';

/**
 * If two tables had the same method and path, the later one would silently replace the earlier
 * one.
 */
const routes: Routes = {
  ...supabaseAuthRoutes,
  ...signInRoutes,
  ...profileRoutes,
  ...collectionRoutes,
  ...transactionRoutes,
  ...keepsakeRoutes,
  ...receiptRoutes,
  ...planningRoutes,
  ...cashflowRoutes,
  ...forecastRoutes,
  ...reconciliationRoutes,
  ...exportRoutes,
  ...fileRoutes,
  ...announcementRoutes,
  ...learningRoutes,
};

const routeMatchers = Object.entries(routes).map(([pattern, route]) => ({
  match: createMatcher(pattern),
  route,
}));

/**
 * Returns the first route that matches, so with overlapping patterns the order of the tables above
 * decides. A route without parameters still matches if its matcher returns an empty object,
 * because that is truthy. The result is null if nothing matches.
 */
export function findRoute(request: string): { route: Route; params: Record<string, string> } | null {
  for (const { match, route } of routeMatchers) {
    const params = match(request);
    if (params) return { route, params };
  }
  return null;
}
