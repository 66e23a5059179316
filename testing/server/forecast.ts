import type { Routes } from './routing';

export const forecastRoutes: Routes = {
  /** Works without signing in, but fails if the request has an invalid token. */
  'GET /v1/forecast/settings': (call) => ({
    ...call.settings.forecast,
    signedIn: Boolean(call.headers.authorization && call.user),
  }),
};
