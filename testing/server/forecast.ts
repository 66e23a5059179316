import type { Routes } from './routing';

export const forecastRoutes: Routes = {
  /** Users don't have to sign in for this route. */
  'GET /v1/forecast/settings': (call) => ({
    ...call.settings.forecast,
    signedIn: Boolean(call.headers.authorization && call.user),
  }),
};
