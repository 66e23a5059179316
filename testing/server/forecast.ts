import type { Routes } from './routing';

export const forecastRoutes: Routes = {
  /** Open to everybody; only who shows a token must be somebody. */
  'GET /v1/forecast/settings': (call) => ({
    ...call.settings.forecast,
    signedIn: Boolean(call.headers.authorization && call.person),
  }),
};
