import { noticeRoutes } from './announcements';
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
import { fitter, type Route, type Routes } from './routing';
import { signInRoutes } from './signIn';
import { hostedSignInRoutes } from './supabaseAuth';
import { transactionRoutes } from './transactions';

const routes: Routes = {
  ...hostedSignInRoutes,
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
  ...noticeRoutes,
  ...learningRoutes,
};

const table = Object.entries(routes).map(([pattern, route]) => ({ fits: fitter(pattern), route }));

export function findRoute(request: string): { route: Route; params: Record<string, string> } | null {
  for (const { fits, route } of table) {
    const params = fits(request);
    if (params) return { route, params };
  }
  return null;
}
